/*
 * Checks how a deployed function is loaded into the builder and what a deployment request is then
 * made of it. The load helper builds a plan from the shared details, and the tests change the
 * resulting form as a user would before they pass it on.
 */
import type { RedeployDetails, RedeployPlan, RedeployTrigger } from '@corvane/bridge/lambda/redeploy.ts';
import { expect, test } from 'vitest';
import { buildDeployRequest } from '../deployment/buildDeployRequest.ts';
import { loadFunction, redeployPackageFor } from './loadedFunction.ts';

const place = { bucketName: 'photos', region: 'eu-west-1' };
/**
 * Some variables equal what a deployment sets itself, such as REGION, and others share just the
 * name: BUCKET_NAME is 'thumbs' although the bucket is 'photos'.
 */
const details: RedeployDetails = {
  functionName: 'resize',
  runtime: 'nodejs24.x',
  handler: 'index.handler',
  memorySize: 512,
  timeout: 60,
  description: 'Makes them small',
  environment: {
    BUCKET_NAME: 'thumbs',
    REGION: 'eu-west-1',
    NODE_OPTIONS: '--enable-source-maps',
    LOG_LEVEL: 'DEBUG',
    POWERTOOLS_SERVICE_NAME: 'resize',
    SIZE: '100',
  },
  tracingMode: 'Active',
  architecture: 'arm64',
  role: 'arn:aws:iam::123456789012:role/own/old-name',
  roleMode: 'create',
  rights: { accessLevel: 'read', extraActions: ['dynamodb:PutItem', 's3:GetObjectAcl'] },
  layers: ['arn:aws:lambda:eu-west-1:1:layer:AWSLambdaPowertoolsTypeScriptV2:4', 'arn:mine'],
  ephemeralStorageMb: 1024,
  vpcSubnetIds: ['subnet-1'],
  vpcSecurityGroupIds: ['sg-1'],
};
const trigger: RedeployTrigger = { mode: 's3', events: ['s3:ObjectRemoved:*'], prefix: 'in/' };
/**
 * The code uses PutItemCommand so that dynamodb:PutItem can be inferred from it and need not be
 * listed as an extra action.
 */
const source = { code: 'new PutItemCommand()', files: ['index.js'] };
/**
 * The second argument replaces the source altogether, so a plan has either a source or a package.
 */
const load = (more: Partial<RedeployDetails> = {}, rest: object = { source }) =>
  loadFunction({ details: { ...details, ...more }, trigger, ...rest } as RedeployPlan, place);

test('what a function has comes back, also variables whose names a deployment uses itself', () => {
  const loaded = load();
  expect(loaded).toMatchObject({
    roleName: 'old-name',
    code: source.code,
    form: {
      enablePowertools: true,
      extraLayers: 'arn:mine',
      eventCategory: 'ObjectRemoved',
      accessLevel: 'read',
      extraActions: 's3:GetObjectAcl',
      executionRoleMode: 'create',
    },
  });
  // REGION, NODE_OPTIONS and POWERTOOLS_SERVICE_NAME are gone, as their values are the managed
  // ones. LOG_LEVEL stays because DEBUG is not.
  expect(loaded.form.environment.map(({ key }) => key)).toEqual(['BUCKET_NAME', 'LOG_LEVEL', 'SIZE']);
  // With a kept role, roleName is a fresh name for the function and not the last part of the ARN.
  const chosen = load({ roleMode: 'existing' });
  expect(chosen.roleName).toBe('resize-role');
  expect(chosen.form).toMatchObject({ existingRoleArn: details.role, existingRoleSource: 'redeploy' });
});

test('a VPC and a storage that were shown and then removed are named in the request', () => {
  // Without the form, the rest is just what buildDeployRequest takes as its second argument.
  const { form, ...inputs } = load();
  const emptied = { ...form, vpcSubnetIds: '', vpcSecurityGroupIds: '', ephemeralStorageMb: 512 };
  expect(buildDeployRequest(emptied, inputs)).toMatchObject({ vpc: null, ephemeralStorageMb: 512 });
  // Another name means another function, which has no VPC to be taken from, so the key must be
  // missing and not null.
  const renamed = buildDeployRequest({ ...emptied, functionName: 'other' }, inputs);
  expect(renamed).not.toHaveProperty('vpc');
  expect(renamed).not.toHaveProperty('ephemeralStorageMb');
});

test('a package goes back as it is, until the form is for another function', () => {
  const content = { id: 'a', sha256: 'b', handler: 'src/main.run', entryCode: '', files: ['src/main.js'] };
  const { form, ...inputs } = load({}, { package: content });
  expect(buildDeployRequest(form, inputs)).toMatchObject({
    handler: 'src/main.run',
    redeployPackage: { id: 'a', sha256: 'b' },
  });
  // A new runtime alone is enough to give up the package, though the name is the same.
  expect(redeployPackageFor(inputs.origin, { ...form, runtime: 'nodejs22.x' })).toBeUndefined();
});
