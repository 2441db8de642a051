import { GetBucketPolicyStatusCommand, type S3Client } from '@aws-sdk/client-s3';
import { readSetting } from '../../s3/settings/readSetting.ts';

/** Whether a bucket's policy gives strangers a right, as the server itself judges it. */
export async function isPolicyPublic(client: S3Client, Bucket: string): Promise<boolean> {
  const status = await readSetting({
    name: 'the status of the bucket policy',
    missing: 'NoSuchBucketPolicy',
    get: async () => (await client.send(new GetBucketPolicyStatusCommand({ Bucket }))).PolicyStatus,
  });
  return status?.IsPublic === true;
}
