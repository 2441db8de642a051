/*
 * Checks the deploy validation, the choice of a Powertools layer and the detection of Powertools
 * in code. The validation cases lay a few overrides over one valid set of parameters and compare
 * the whole list of faults, so wording, number and order all count. The layer cases replace the
 * parameter store with a stub that either answers or throws.
 */
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { expect, test } from 'vitest';
import { codeUsesPowertools, resolvePowertoolsLayerArn } from './powertools.ts';
import { validateDeployParams } from './validateDeployParams.ts';

/**
 * Valid as it stands, with a name at the upper limit of 64 characters. Cases override single
 * fields, so a fault reported can come only from the override.
 */
const params: DeployParams = {
  functionName: 'a'.repeat(64),
  region: 'eu-west-1',
  runtime: 'nodejs24.x',
  code: 'exports.handler = async () => {};',
  bucketName: 'photos',
  events: ['s3:ObjectCreated:*'],
};
const layer = 'arn:aws:lambda:eu-west-1:123456789012:layer:tools:3';
/** Braces, quotes and colon of one variable take seven bytes. */
const environmentOf = (bytes: number) => ({ AB: 'ü'.repeat((bytes - 9) / 2) + 'x'.repeat((bytes - 9) % 2) });
const named = (key: string, fault: string) => `Environment variable "${key}" ${fault}`;
const badName = 'must start with a letter and contain only letters, numbers, and underscores.';

// These sit on the accepted side of each limit. For 4096 bytes, environmentOf has 4087 to fill:
// repeat cuts 2043.5 down to 2043 two-byte letters, which make 4086 bytes, and one 'x' brings the
// rest. That is just 2053 characters, so a check that counted characters instead of bytes would
// not notice the limit.
test.each<[string, Partial<DeployParams>]>([
  ['no further settings', {}],
  [
    'the largest ones',
    { reservedConcurrency: 10_000, ephemeralStorageMb: 10_240, maxEventAgeSeconds: 21_600 },
  ],
  ['the smallest ones', { reservedConcurrency: 0, ephemeralStorageMb: 512, maxRetryAttempts: 0 }],
  ['settings that are left as they are', { reservedConcurrency: null, vpc: null }],
  ['4096 bytes of environment', { environment: environmentOf(4096) }],
  ['four layers', { extraLayers: [layer, layer, layer, layer] }],
  ['an alias of a version', { publishVersion: true, aliasName: 'blue-2' }],
  ['larger batches with a window', { sqs: { batchSize: 11, maxBatchingWindowSeconds: 1 } }],
  ['a package in place of code', { code: '', codeZipBase64: 'UEs=' }],
])('%s can be deployed', (_, more) => {
  expect(validateDeployParams({ ...params, ...more })).toEqual([]);
});

// The faults are listed in the order in which the validator checks, so moving a check there breaks
// these cases. One value can earn several: '_HANDLER' is both badly formed and reserved, and the
// alias '123' is all digits and also lacks a published version. 'A' fails because a name needs at
// least two characters. Cutting ':3' off the fifth layer removes its version, and five layers are
// also one too many. Of the three actions, just the refused one is named.
test.each<[Partial<DeployParams>, string[]]>([
  [
    { functionName: 'a'.repeat(65), events: [], aliasName: '123' },
    [
      'Function name must be 1-64 letters, numbers, hyphens, or underscores.',
      'Select at least one S3 event.',
      'Alias must be 1-128 letters, numbers, hyphens, or underscores and not only digits.',
      'Publishing an alias requires publishing a version.',
    ],
  ],
  [{ bucketName: '', code: '' }, ['Bucket name is required.', 'No code provided.']],
  [{ existingRoleArn: '' }, ['Choose an existing execution role or paste its ARN.']],
  [
    { environment: { _HANDLER: 'x', AWS_REGION: 'x', A: 'x', OK: 1 as never } },
    [
      named('_HANDLER', badName),
      named('_HANDLER', 'is reserved by Lambda.'),
      named('AWS_REGION', 'is reserved by Lambda.'),
      named('A', badName),
      named('OK', 'must be a string.'),
    ],
  ],
  [{ environment: environmentOf(4097) }, ["Environment variables exceed Lambda's 4 KB limit."]],
  [
    { reservedConcurrency: 2.5, ephemeralStorageMb: 511, maxRetryAttempts: 3, maxEventAgeSeconds: 59 },
    [
      'Ephemeral storage must be between 512 MB and 10,240 MB.',
      'Reserved concurrency must be a whole number between 0 and your account limit.',
      'Retry attempts must be 0, 1, or 2.',
      'Maximum event age must be between 60 and 21,600 seconds.',
    ],
  ],
  [
    { failureDestinationArn: 'x'.repeat(100) },
    [
      `Failure destination must be an SQS queue or SNS topic ARN (got "${'x'.repeat(80)}"). Leave Advanced settings → Failure destination blank for none.`,
    ],
  ],
  [
    { extraLayers: [layer, layer, layer, layer, layer.slice(0, -2)] },
    [
      `"${layer.slice(0, -2)}" is not a versioned layer ARN.`,
      'Lambda allows at most 5 layers including Powertools.',
    ],
  ],
  [
    { vpc: { subnetIds: ['subnet-0a', 'net'], securityGroupIds: [] } },
    ['VPC access needs at least one subnet and one security group.', 'Invalid subnet ID: net'],
  ],
  [
    { sqs: { batchSize: 11, maxBatchingWindowSeconds: 0 } },
    ['SQS batch sizes above 10 need a batching window of at least 1 second.'],
  ],
  [
    { extraActions: ['s3:GetObject', 'iam:PassRole', 'nothing'] },
    ['Refusing to grant "iam:PassRole" to a Lambda execution role.'],
  ],
])('names all that is wrong with %o', (more, faults) => {
  // toEqual compares the full array, so an additional fault fails the case just as a missing one
  // does.
  expect(validateDeployParams({ ...params, ...more })).toEqual(faults);
});

const nodeLayer = (partition: string, region: string, version: number) =>
  `arn:${partition}:lambda:${region}:094274105915:layer:AWSLambdaPowertoolsTypeScriptV2:${version}`;

// The third column is what the parameter store answers, and undefined makes the stub throw. The
// fourth is the pinned ARN expected as the fallback, or undefined where the answer itself is to be
// used. So 'none' must not be passed on as an ARN, and the China region needs the partition
// aws-cn.
test.each([
  ['eu-west-1', 'nodejs24.x', 'arn:aws:lambda:eu-west-1:1:layer:newest:50', undefined],
  ['eu-west-1', 'nodejs20.x', 'none', nodeLayer('aws', 'eu-west-1', 22)],
  ['cn-north-1', 'nodejs22.x', undefined, nodeLayer('aws-cn', 'cn-north-1', 49)],
  [
    'eu-west-1',
    'python3.12',
    undefined,
    'arn:aws:lambda:eu-west-1:017000801446:layer:AWSLambdaPowertoolsPythonV3-python312-arm64:36',
  ],
])('finds the Powertools in %s for %s where AWS tells %s', async (region, runtime, Value, pinned) => {
  // Has just the one method the lookup needs, hence the cast to never below.
  const ssm = {
    async getParameter() {
      if (!Value) throw new Error('Denied');
      return { Parameter: { Value } };
    },
  };
  expect(await resolvePowertoolsLayerArn(ssm as never, region, runtime, 'arm64')).toEqual(
    pinned ? { arn: pinned, resolvedFrom: 'fallback' } : { arn: Value, resolvedFrom: 'ssm' },
  );
});

// Both the npm scope and the Python module name count, while the loose words 'power tools' do not.
test('code tells whether it needs the Powertools', () => {
  expect(codeUsesPowertools("import { Logger } from '@aws-lambda-powertools/logger';")).toBe(true);
  expect(codeUsesPowertools('from aws_lambda_powertools import Logger')).toBe(true);
  expect(codeUsesPowertools('power tools')).toBe(false);
});
