import { afterAll, beforeEach, vi } from 'vitest';
import { type LocalAws, type LocalAwsOptions, startLocalAws } from '../aws/index.ts';

/**
 * Starts one local AWS for all tests of a file, and lets the AWS SDK in this process speak to it alone. Each test finds it
 * without earlier requests and faults, but with all data.
 */
export async function startAwsForTests(options?: LocalAwsOptions): Promise<LocalAws> {
  const aws = await startLocalAws(options);
  for (const [name, value] of Object.entries(aws.env)) vi.stubEnv(name, value);
  beforeEach(() => aws.reset());
  afterAll(async () => {
    vi.unstubAllEnvs();
    await aws.stop();
  });
  return aws;
}
