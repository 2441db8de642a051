import { DeleteBucketCommand, type S3Client } from '@aws-sdk/client-s3';
import { findBucket } from '../../s3/findBucket.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';

/** Deletes an empty bucket. One that is gone only counts as deleted when it was still there before. */
export async function deleteBucket(client: () => S3Client, bucketName: string): Promise<void> {
  const wasThere = await isThere(client(), bucketName);
  await sendOrFind(
    () => client().send(new DeleteBucketCommand({ Bucket: bucketName })),
    async () => wasThere && !(await isThere(client(), bucketName)),
  );
}

/** Fails where nobody can tell. */
async function isThere(client: S3Client, bucketName: string): Promise<boolean> {
  return (await findBucket(client, bucketName)) !== 'free';
}
