import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { DeployResult } from '@corvane/bridge/lambda/deployResult.ts';
import { makeZip } from '../../packages/main/testing/testZip.ts';
import type { TestLambda } from './testLambda.ts';

/** A function that does nothing, called for each file in "my photos/". It needs no packaging. */
export const idleFunction: DeployParams = {
  functionName: 'thumbs',
  region: 'us-east-1',
  runtime: 'nodejs24.x',
  handler: 'index.handler',
  codeZipBase64: zipOf('exports.handler = async () => {};'),
  bucketName: 'photos',
  events: ['s3:ObjectCreated:*'],
  prefix: 'my photos/',
};

export function zipOf(content: string): string {
  return makeZip([{ name: 'index.js', content }]).toString('base64');
}

/** Reviews a deploy, and makes it unless something happens `meanwhile` that stops it. */
export async function deployFunction(
  { api }: TestLambda,
  params: DeployParams,
  meanwhile?: () => unknown,
): Promise<DeployResult> {
  const review = await api.lambdaBuilderPreflight(params);
  if (!review.success) throw new Error(review.error);
  await meanwhile?.();
  const { preflightToken } = review;
  return (await api.lambdaBuilderDeployWorkflow({ ...params, preflightToken })) as DeployResult;
}
