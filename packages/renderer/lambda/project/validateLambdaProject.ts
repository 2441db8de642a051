/*
 * Checks a project, or a function name alone, before a function is made of it.
 * validateLambdaProject works out a whole table of checks and returns all that fail, each with the
 * path of its field, while validateFunctionName stops at the first fault and returns one error.
 */
import { parseExecutionRoleArn } from '@corvane/bridge/lambda/policy/executionRole.ts';
import type { LambdaProject } from './lambdaProject.ts';

interface ProjectIssue {
  /** Such as "function.name". */
  path: string;
  message: string;
}

/** What has to be mended in a project before a function can be made of it. */
export function validateLambdaProject({ function: own, source, trigger, iam }: LambdaProject): {
  valid: boolean;
  issues: ProjectIssue[];
} {
  // Parsed just when there is an ARN to reuse. An empty one is reported as not chosen, and so does
  // not get a second issue for its form.
  const role = iam.strategy === 'reuse' && iam.roleArn ? parseExecutionRoleArn(iam.roleArn) : undefined;
  const checks: [path: string, isWrong: boolean, message: string][] = [
    ['function.name', !/^[\w-]{1,64}$/.test(own.name), 'Use 1-64 letters, numbers, hyphens, or underscores.'],
    ['trigger.bucketName', !trigger.bucketName, 'Bucket name is required.'],
    ['trigger.region', !trigger.region, 'AWS region is required.'],
    ['trigger.events', trigger.events.length === 0, 'Select at least one S3 event.'],
    [
      'function.memorySize',
      !isBetween(own.memorySize, 128, 10_240),
      'Memory must be between 128 MB and 10,240 MB.',
    ],
    ['function.timeout', !isBetween(own.timeout, 1, 900), 'Timeout must be between 1 and 900 seconds.'],
    ['function.handler', !own.handler.trim(), 'Handler is required.'],
    ['source.zipPath', source.mode === 'zip' && !source.zipPath, 'Choose a ZIP package.'],
    ['iam.roleArn', iam.strategy === 'reuse' && !iam.roleArn, 'Choose an existing execution role.'],
    ['iam.roleArn', role?.ok === false, role?.ok === false ? role.error : ''],
  ];
  // Issues keep the order of the table. An empty bucket name with a timeout of 0 gives two,
  // trigger.bucketName first.
  const issues = checks.filter(([, isWrong]) => isWrong).map(([path, , message]) => ({ path, message }));
  return { valid: issues.length === 0, issues };
}

/** Also refuses what is no number. */
const isBetween = (value: number, least: number, most: number) => value >= least && value <= most;

/**
 * The order decides the message: an empty name would fail the pattern too, and 65 letters would
 * pass it. A name of exactly 64 is accepted.
 */
export function validateFunctionName(name: string): { valid: true } | { valid: false; error: string } {
  if (!name) return { valid: false, error: 'Function name is required' };
  if (name.length > 64) return { valid: false, error: 'Function name must be 64 characters or less' };
  if (/^[\w-]+$/.test(name)) return { valid: true };
  return {
    valid: false,
    error: 'Function name can only contain letters, numbers, hyphens, and underscores',
  };
}
