/*
 * Checks how a filled form turns into a deployment request: which fields are left out, and how
 * typed text becomes numbers, lists and maps. Both tests change the form's defaults through one
 * helper, so each names just the values it is about.
 */
import { expect, test } from 'vitest';
import { type LambdaBuilderForm, lambdaBuilderDefaults } from '../form/lambdaBuilderForm.ts';
import { buildDeployRequest } from './buildDeployRequest.ts';

/**
 * The given fields are spread last and so win over the defaults and the two names set here.
 */
const requestOf = (more: Partial<LambdaBuilderForm> = {}) =>
  buildDeployRequest(
    { ...lambdaBuilderDefaults(), functionName: 'thumbs', bucketName: 'photos', ...more },
    { code: 'code', roleName: 'thumbs-role' },
  );

test('only what was chosen is sent', () => {
  // Empty lists, false flags and the empty dependency text are still sent, as only undefined is
  // dropped. The description is blank in the form and is made from the bucket name.
  expect(requestOf()).toEqual({
    functionName: 'thumbs',
    runtime: 'nodejs24.x',
    handler: 'index.handler',
    code: 'code',
    roleName: 'thumbs-role',
    bucketName: 'photos',
    region: 'us-east-1',
    events: ['s3:ObjectCreated:*'],
    triggerMode: 's3',
    memorySize: 256,
    timeout: 30,
    description: 'S3 event handler for photos',
    enableXray: true,
    enablePowertools: true,
    architecture: 'x86_64',
    extraActions: [],
    acknowledgeRecursionRisk: false,
    nodeDependencies: '',
    environment: {},
    extraLayers: [],
    publishVersion: false,
  });
});

test('all that was typed arrives as what it means', () => {
  // The first two keys are equal once trimmed, so the later value 2 wins, and the blank key is
  // dropped. A concurrency of 0 is a real value and has to survive, unlike the blank retry count.
  const request = requestOf({
    runtime: 'python3.14',
    pythonRequirements: 'pillow',
    triggerMode: 'sqs',
    sqsBatchSize: 25,
    sqsBatchingWindowSeconds: 5,
    environment: [
      { key: ' KEY ', value: '1' },
      { key: 'KEY', value: '2' },
      { key: ' ', value: '3' },
    ],
    reservedConcurrency: '0',
    maxRetryAttempts: ' ',
    ephemeralStorageMb: 1024,
    vpcSubnetIds: 'subnet-1, subnet-2',
    aliasName: 'live',
    executionRoleMode: 'existing',
    existingRoleArn: ' arn:aws:iam::123456789012:role/mine ',
  });
  expect(request).toMatchObject({
    handler: 'handler.lambda_handler',
    pythonRequirements: 'pillow',
    sqs: { batchSize: 25, maxBatchingWindowSeconds: 5 },
    environment: { KEY: '2' },
    reservedConcurrency: 0,
    ephemeralStorageMb: 1024,
    vpc: { subnetIds: ['subnet-1', 'subnet-2'], securityGroupIds: [] },
    existingRoleArn: 'arn:aws:iam::123456789012:role/mine',
  });
  // toMatchObject ignores extra keys, so absence needs its own check. The retry count is blank,
  // the alias lacks a published version, an existing role replaces the role name, and a Python
  // runtime has no Node dependencies.
  for (const absent of ['maxRetryAttempts', 'aliasName', 'roleName', 'nodeDependencies']) {
    expect(request).not.toHaveProperty(absent);
  }
});
