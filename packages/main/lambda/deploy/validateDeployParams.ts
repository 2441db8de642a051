/*
 * Checks deploy settings without calling AWS and returns the faults as messages for the user.
 * Checks do not stop at the first fault: each adds to one shared list, in a fixed order that the
 * tests rely on. Optional settings that are left out pass, and two parsers from the bridge package
 * judge the role ARN and the extra IAM actions.
 */
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { normalizeIamActions } from '@corvane/bridge/lambda/policy/actions.ts';
import { parseExecutionRoleArn } from '@corvane/bridge/lambda/policy/executionRole.ts';
import { messageOf } from '../../errors/messageOf.ts';

const RESERVED_ENV_KEYS = new Set([
  '_HANDLER',
  '_X_AMZN_TRACE_ID',
  'AWS_DEFAULT_REGION',
  'AWS_REGION',
  'AWS_EXECUTION_ENV',
  'AWS_LAMBDA_FUNCTION_NAME',
  'AWS_LAMBDA_FUNCTION_MEMORY_SIZE',
  'AWS_LAMBDA_FUNCTION_VERSION',
  'AWS_LAMBDA_INITIALIZATION_TYPE',
  'AWS_LAMBDA_LOG_GROUP_NAME',
  'AWS_LAMBDA_LOG_STREAM_NAME',
  'AWS_ACCESS_KEY',
  'AWS_ACCESS_KEY_ID',
  'AWS_SECRET_ACCESS_KEY',
  'AWS_SESSION_TOKEN',
  'AWS_LAMBDA_RUNTIME_API',
  'LAMBDA_TASK_ROOT',
  'LAMBDA_RUNTIME_DIR',
]);

const FUNCTION_NAME = /^[\w-]{1,64}$/;
/**
 * The version number at the end is required. The partition part also admits others than aws, such
 * as aws-cn.
 */
const LAYER_ARN = /^arn:aws[a-z-]*:lambda:[a-z\d-]+:\d{12}:layer:[\w-]+:\d+$/;
/**
 * The dot in the last part lets FIFO names ending in .fifo through.
 */
const DESTINATION_ARN = /^arn:aws[a-z-]*:(sqs|sns):[a-z\d-]+:\d{12}:[\w.-]+$/;
/**
 * The lookahead refuses names made of digits alone: '123' fails, '123a' passes.
 */
const ALIAS_NAME = /^(?!\d+$)[\w-]{1,128}$/;

/** All that speaks against the settings of a deploy, as far as they tell it themselves; empty where nothing does. */
export function validateDeployParams(params: DeployParams): string[] {
  const faults: string[] = [];
  // The message is built before the test is looked at, so it must cope with missing values even
  // when nothing is wrong.
  const refuse = (isWrong: unknown, message: string) => {
    if (isWrong) faults.push(message);
  };
  // Both limits are allowed, and an unset value is not outside. The range test is negated so that
  // NaN, which fails every comparison, counts as outside.
  const isOutside = (value: number | null | undefined, least: number, most: number) =>
    value !== undefined && value !== null && !(value >= least && value <= most);

  refuse(
    !FUNCTION_NAME.test(params.functionName ?? ''),
    'Function name must be 1-64 letters, numbers, hyphens, or underscores.',
  );
  refuse(!params.bucketName, 'Bucket name is required.');
  refuse(!params.events?.length, 'Select at least one S3 event.');
  refuse(!params.code && !params.codeZipBase64, 'No code provided.');
  // Only undefined means that no role was chosen. An empty string goes to the parser and is
  // reported.
  if (params.existingRoleArn !== undefined) {
    const parsed = parseExecutionRoleArn(params.existingRoleArn);
    if (!parsed.ok) faults.push(parsed.error);
  }

  for (const [key, value] of Object.entries(params.environment ?? {})) {
    const name = `Environment variable "${key}"`;
    // The plus sign asks for a second character, so 'A' is refused and 'OK' passes.
    refuse(
      !/^[A-Za-z]\w+$/.test(key),
      `${name} must start with a letter and contain only letters, numbers, and underscores.`,
    );
    refuse(RESERVED_ENV_KEYS.has(key), `${name} is reserved by Lambda.`);
    refuse(typeof value !== 'string', `${name} must be a string.`);
  }
  // Counts the UTF-8 bytes of the whole JSON text, with its braces, quotes, colons and commas: {
  // AB: 'x' } takes 10 bytes, and exactly 4096 still pass.
  refuse(
    Buffer.byteLength(JSON.stringify(params.environment ?? {})) > 4096,
    "Environment variables exceed Lambda's 4 KB limit.",
  );

  refuse(
    isOutside(params.ephemeralStorageMb, 512, 10_240),
    'Ephemeral storage must be between 512 MB and 10,240 MB.',
  );
  const { reservedConcurrency = null } = params;
  // The integer test is needed besides the range, since 2.5 lies between 0 and 10,000.
  refuse(
    reservedConcurrency !== null &&
      (!Number.isInteger(reservedConcurrency) || isOutside(reservedConcurrency, 0, 10_000)),
    'Reserved concurrency must be a whole number between 0 and your account limit.',
  );
  refuse(isOutside(params.maxRetryAttempts, 0, 2), 'Retry attempts must be 0, 1, or 2.');
  refuse(
    isOutside(params.maxEventAgeSeconds, 60, 21_600),
    'Maximum event age must be between 60 and 21,600 seconds.',
  );
  const { failureDestinationArn, extraLayers = [], vpc, aliasName, sqs } = params;
  refuse(
    failureDestinationArn && !DESTINATION_ARN.test(failureDestinationArn),
    `Failure destination must be an SQS queue or SNS topic ARN (got "${failureDestinationArn?.slice(0, 80)}"). Leave Advanced settings → Failure destination blank for none.`,
  );

  for (const layer of extraLayers) {
    refuse(!LAYER_ARN.test(layer), `"${layer}" is not a versioned layer ARN.`);
  }
  // Four of the caller's own leave one of Lambda's five places for the Powertools layer.
  refuse(extraLayers.length > 4, 'Lambda allows at most 5 layers including Powertools.');
  if (vpc) {
    const { subnetIds = [], securityGroupIds = [] } = vpc;
    refuse(
      !subnetIds.length || !securityGroupIds.length,
      'VPC access needs at least one subnet and one security group.',
    );
    for (const id of subnetIds) refuse(!/^subnet-[\da-f]+$/.test(id), `Invalid subnet ID: ${id}`);
    for (const id of securityGroupIds) refuse(!/^sg-[\da-f]+$/.test(id), `Invalid security group ID: ${id}`);
  }

  refuse(
    aliasName && !ALIAS_NAME.test(aliasName),
    'Alias must be 1-128 letters, numbers, hyphens, or underscores and not only digits.',
  );
  // Separate from the pattern check, so a malformed alias without a published version is told of
  // both.
  refuse(aliasName && !params.publishVersion, 'Publishing an alias requires publishing a version.');
  if (sqs) {
    const { batchSize = 10, maxBatchingWindowSeconds } = sqs;
    refuse(isOutside(batchSize, 1, 10_000), 'SQS batch size must be between 1 and 10,000.');
    // Both a missing window and one of 0 are refused for a batch of 11. A batch size left out
    // counts as 10 and needs no window.
    refuse(
      batchSize > 10 && !maxBatchingWindowSeconds,
      'SQS batch sizes above 10 need a batching window of at least 1 second.',
    );
    refuse(
      isOutside(maxBatchingWindowSeconds, 0, 300),
      'SQS batching window must be between 0 and 300 seconds.',
    );
  }
  // normalizeIamActions reports by throwing, so it adds one message at most, however many actions
  // are wrong.
  try {
    normalizeIamActions(params.extraActions);
  } catch (error) {
    faults.push(messageOf(error));
  }
  return faults;
}
