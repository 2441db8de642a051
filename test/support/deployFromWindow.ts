import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
// Declares the page's `api`.
import type {} from '@corvane/bridge/page/bridge.ts';
import type { Page } from 'playwright-core';

/** Handlers that write each uploaded text once more, in capitals and below "loud/". */
export const shoutingHandlers = {
  TypeScript: {
    runtime: 'nodejs24.x',
    handler: 'index.handler',
    code: `import { GetObjectCommand, PutObjectCommand, S3Client } from '@aws-sdk/client-s3';

const s3 = new S3Client({});

export const handler = async (event: S3Event): Promise<string[]> => {
  const written: string[] = [];
  for (const { s3: { bucket, object } } of event.Records) {
    const Key = decodeURIComponent(object.key.replaceAll('+', ' '));
    const { Body } = await s3.send(new GetObjectCommand({ Bucket: bucket.name, Key }));
    const text = (await Body!.transformToString()).toUpperCase();
    await s3.send(new PutObjectCommand({ Bucket: bucket.name, Key: 'loud/' + Key, Body: text }));
    written.push(text);
  }
  return written;
};`,
  },
  Python: {
    runtime: 'python3.14',
    handler: 'handler.lambda_handler',
    code: `from urllib.parse import unquote_plus

import boto3

s3 = boto3.client("s3")


def lambda_handler(event, context):
    for record in event["Records"]:
        bucket = record["s3"]["bucket"]["name"]
        key = unquote_plus(record["s3"]["object"]["key"])
        text = s3.get_object(Bucket=bucket, Key=key)["Body"].read().decode().upper()
        s3.put_object(Bucket=bucket, Key="loud/" + key, Body=text)
`,
  },
};

/** Reviews and deploys a function as the window does. */
export function deployFromWindow(page: Page, params: DeployParams) {
  return page.evaluate(async (params) => {
    const review = await api.lambdaBuilderPreflight(params);
    if (!review.success) return review;
    const { preflightToken } = review;
    return await api.lambdaBuilderDeployWorkflow({
      ...params,
      preflightToken,
      deployId: params.functionName,
    });
  }, params);
}
