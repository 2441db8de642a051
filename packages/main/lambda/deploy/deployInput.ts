/*
 * Checks the settings of a deploy as they arrive from the window, before other code relies on
 * their types. A table holds one test for each setting, and `requireDeployParams` runs every given
 * value through it and refuses names that the table lacks. It looks at form alone: whether a
 * number or a name makes sense is not decided here.
 */
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { hasOnly, isListOf, isText, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

/**
 * `NaN` and the infinities are numbers to `typeof`, so they are ruled out separately.
 */
const isNumber = (value: unknown) => typeof value === 'number' && Number.isFinite(value);
const isFlag = (value: unknown) => typeof value === 'boolean';
const isOneOf =
  (...values: unknown[]) =>
  (value: unknown) =>
    values.includes(value);
const isTexts = isListOf(isText);

/**
 * The `Record` type makes a new setting in `DeployParams` a type error here until it has a test.
 */
const members: Record<keyof DeployParams, (value: unknown) => boolean> = {
  functionName: isText,
  region: isText,
  runtime: isText,
  handler: isText,
  code: isText,
  codeZipBase64: isText,
  redeployPackage: (value) => hasOnly(value, { id: isText, sha256: isText }),
  nodeDependencies: isText,
  pythonRequirements: isText,
  architecture: isOneOf('x86_64', 'arm64'),
  enablePowertools: isFlag,
  enableXray: isFlag,
  existingRoleArn: isText,
  roleName: isText,
  accessLevel: isOneOf('read', 'read-write'),
  extraActions: isTexts,
  outputPrefix: isText,
  acknowledgeRecursionRisk: isFlag,
  bucketName: isText,
  events: isTexts,
  prefix: isText,
  suffix: isText,
  triggerMode: isOneOf('s3', 'eventbridge', 'sqs'),
  sqs: (value) =>
    hasOnly(value, {
      batchSize: isNumber,
      maxBatchingWindowSeconds: isNumber,
      purgeLeftoverQueue: isFlag,
    }),
  memorySize: isNumber,
  timeout: isNumber,
  description: isText,
  // Its values are looked at one by one, so that the user hears of which.
  environment: isRecord,
  ephemeralStorageMb: isNumber,
  // `null` is a value of its own here, apart from a setting that is left out.
  reservedConcurrency: (value) => value === null || isNumber(value),
  failureDestinationArn: isText,
  maxRetryAttempts: isNumber,
  maxEventAgeSeconds: isNumber,
  vpc: (value) => value === null || hasOnly(value, { subnetIds: isTexts, securityGroupIds: isTexts }),
  extraLayers: isTexts,
  publishVersion: isFlag,
  aliasName: isText,
};

/** Fails for what the window has sent in another form than the settings of a deploy have. */
export function requireDeployParams(input: unknown): asserts input is DeployParams {
  requireInput(isRecord(input), 'The settings of the deployment are missing.');
  // These three have no entry in the table and would be refused as unknown if they stayed in
  // `params`.
  const { preflightToken, deployId, simulateRollbackFailure, ...params } = input;
  for (const [name, value] of Object.entries(params)) {
    // `Object.hasOwn` keeps inherited names out: `toString` would otherwise find the method of the
    // object, whose text counts as true.
    const isRight =
      value === undefined || (Object.hasOwn(members, name) && members[name as keyof DeployParams](value));
    requireInput(isRight, `The deployment's setting ${name} cannot be read.`);
  }
  // The loop lets `undefined` pass and never sees what is missing, so these two are asked for
  // again.
  requireInput(isText(params.region) && isText(params.runtime), 'Region and runtime are required.');
}
