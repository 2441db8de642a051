import { CreateBucketCommand, type CreateBucketCommandInput } from '@aws-sdk/client-s3';
import { afterAll, beforeEach, vi } from 'vitest';
import { type LocalAws, type LocalAwsOptions, startLocalAws } from '../aws/index.ts';
import './localhostNames.ts';

interface AwsForTests extends LocalAwsOptions {
  /** Each test finds this bucket empty, and nothing else. Without it, the data of earlier tests stays. */
  bucket?: CreateBucketCommandInput;
}

/**
 * Starts one local AWS for all tests of a file, and lets the AWS SDK in this process speak to it alone. Each test finds it
 * without earlier requests and faults.
 */
export async function startAwsForTests({ bucket, ...options }: AwsForTests = {}): Promise<LocalAws> {
  const aws = await startLocalAws(options);
  for (const [name, value] of Object.entries(aws.env)) vi.stubEnv(name, value);
  beforeEach(async () => {
    aws.reset();
    if (!bucket) return;
    await aws.erase();
    await aws.client().send(new CreateBucketCommand(bucket));
  });
  afterAll(async () => {
    vi.unstubAllEnvs();
    await aws.stop();
  });
  return aws;
}
