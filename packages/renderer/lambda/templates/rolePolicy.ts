import { inferActionsFromCode, recommendedAccessLevel } from '@corvane/bridge/lambda/policy/actions.ts';
import { buildExecutionPolicy, type ExecutionPolicy } from '@corvane/bridge/lambda/policy/executionPolicy.ts';
import type { LambdaCodeConfig } from '../lambdaCodeConfig.ts';

/** What an exported function may do. Throws for extra actions that no such role may have. */
export function templateRolePolicy(config: LambdaCodeConfig): ExecutionPolicy {
  const { bucketName, code = '', accessLevel } = config;
  const extraActions = [...(config.extraActions ?? []), ...inferActionsFromCode(code)];
  return buildExecutionPolicy({
    bucketName,
    accessLevel: accessLevel ?? recommendedAccessLevel(code, extraActions),
    extraActions,
  });
}

/** All that a role of the user's own must allow, on one line. */
export function executionRoleSummary(config: LambdaCodeConfig): string {
  const actions = new Set([
    'logs:CreateLogGroup',
    'logs:CreateLogStream',
    'logs:PutLogEvents',
    ...templateRolePolicy(config).Statement.flatMap(({ Action }) => Action),
    ...(config.enableXray === false ? [] : ['xray:PutTraceSegments', 'xray:PutTelemetryRecords']),
  ]);
  return `${[...actions].join(', ')} (S3 actions on ${config.bucketName})`;
}
