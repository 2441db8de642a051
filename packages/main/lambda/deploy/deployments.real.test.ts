/*
 * Deploys real handler code and checks that an upload makes it run. A case deploys the function,
 * puts a small text into the bucket and waits for the copy in capitals that the handler writes
 * under `loud/`. The result is thus proved by the object itself, and not just by what the deploy
 * reports.
 */
import { GetObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { DeployParams, TriggerMode } from '@corvane/bridge/lambda/deployParams.ts';
import { expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { deployFunction, idleFunction } from '../../../../test/support/deployFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
/**
 * S3 sends keys URL-encoded, with a plus for a space: `my photos/a b.txt` arrives as
 * `my+photos/a+b.txt`. Both handlers decode it, or they would ask for an object that does not
 * exist.
 */
const node: Partial<DeployParams> = {
  runtime: 'nodejs24.x',
  handler: 'index.handler',
  code: `import { GetObjectCommand, PutObjectCommand, S3Client } from '@aws-sdk/client-s3';
const s3 = new S3Client({});
export const handler = async (event: { Records: any[] }): Promise<void> => {
  for (const { s3: { bucket, object } } of event.Records) {
    const Key = decodeURIComponent(object.key.replaceAll('+', ' '));
    const { Body } = await s3.send(new GetObjectCommand({ Bucket: bucket.name, Key }));
    const text = await Body!.transformToString();
    await s3.send(new PutObjectCommand({ Bucket: bucket.name, Key: 'loud/' + Key, Body: text.toUpperCase() }));
  }
};`,
};
const python: Partial<DeployParams> = {
  runtime: 'python3.13',
  handler: 'handler.lambda_handler',
  code: `import boto3
from urllib.parse import unquote_plus
s3 = boto3.client("s3")
def lambda_handler(event, context):
    for record in event["Records"]:
        bucket, key = record["s3"]["bucket"]["name"], unquote_plus(record["s3"]["object"]["key"])
        text = s3.get_object(Bucket=bucket, Key=key)["Body"].read()
        s3.put_object(Bucket=bucket, Key="loud/" + key, Body=text.upper())
`,
};
// Three triggers times two languages make six cases. The first two values of a case fill the
// title.
test.each<[TriggerMode, string, Partial<DeployParams>]>(
  (['s3', 'eventbridge', 'sqs'] as const).flatMap((mode) => [
    [mode, 'TypeScript', node],
    [mode, 'Python', python],
  ]),
)('each upload runs the function, through %s and in %s', async (triggerMode, _, language) => {
  using session = new TestLambda(aws.credentials);
  // Takes the ZIP out, so that the source from `language` is deployed with no archive beside it.
  const { codeZipBase64, ...params } = idleFunction;
  const result = await deployFunction(session, { ...params, ...language, triggerMode });
  // A failed deploy shows its own result here, before the test waits for an object that cannot
  // come.
  expect(result).toMatchObject({ success: true });
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'my photos/a b.txt', Body: 'sea' }));
  // The trigger works in the background, so the object is missing at first and the request fails.
  // It is repeated every 200 ms, for at most 30 seconds.
  const made = await vi.waitFor(
    () => aws.client().send(new GetObjectCommand({ Bucket: 'photos', Key: 'loud/my photos/a b.txt' })),
    { timeout: 30_000, interval: 200 },
  );
  expect(await made.Body!.transformToString()).toBe('SEA');
});
