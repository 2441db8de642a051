import {
  DeleteVectorBucketPolicyCommand,
  PutVectorBucketPolicyCommand,
  type S3Vectors,
} from '@aws-sdk/client-s3vectors';
import { hasCode } from '../../errors/awsErrors.ts';
import { isSamePolicy } from '../../s3/settings/isSamePolicy.ts';
import type { WholeSetting } from '../../s3/settings/replaceSeen.ts';

/** The policy of a vector bucket; `null` when it has none. */
export function vectorPolicy(client: S3Vectors, vectorBucketName: string): WholeSetting<string | null> {
  return {
    client: () => client,
    bucketName: vectorBucketName,
    name: 'vector bucket policy',
    async read() {
      try {
        return (await client.getVectorBucketPolicy({ vectorBucketName })).policy || null;
      } catch (error) {
        if (!hasCode(error, 'NotFoundException')) throw error;
        // The same is said of a bucket that is not there, which is no bucket without a policy.
        await client.getVectorBucket({ vectorBucketName });
        return null;
      }
    },
    write: (policy) =>
      policy === null
        ? new DeleteVectorBucketPolicyCommand({ vectorBucketName })
        : new PutVectorBucketPolicyCommand({ vectorBucketName, policy }),
    isSame: isSamePolicy,
  };
}
