/*
 * Asks S3 for the CORS rules of a bucket, and tells `readSetting` which error code means that
 * there are none.
 */
import { type CORSRule, GetBucketCorsCommand, type S3Client } from '@aws-sdk/client-s3';
import { hasNoContent } from '../../errors/awsErrors.ts';
import { readSetting } from '../../s3/settings/readSetting.ts';

/** Nothing when the bucket has none. */
export async function readCorsRules(client: S3Client, bucketName: string): Promise<CORSRule[] | undefined> {
  return await readSetting({
    name: 'the CORS rules',
    missing: 'NoSuchCORSConfiguration',
    get: async () => {
      const reply = await client.send(new GetBucketCorsCommand({ Bucket: bucketName }));
      // A reply without content becomes null, which keeps it apart from one that only lacks rules.
      return hasNoContent(reply) ? null : reply.CORSRules;
    },
  });
}
