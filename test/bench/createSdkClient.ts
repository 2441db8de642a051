import type { S3Client } from '@aws-sdk/client-s3';
import { createCompatibleS3Client } from '../../packages/main/connections/compatible/client.ts';
import type { ServerAddress } from '../aws/environment.ts';

/** The bare SDK's client of a small S3 server, beside which the program is measured. */
export function createSdkClient({ endpoint, ...signIn }: ServerAddress): S3Client {
  return createCompatibleS3Client({ ...signIn, endpoint: { endpoint, forcePathStyle: true } });
}
