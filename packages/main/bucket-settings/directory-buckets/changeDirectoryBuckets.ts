import {
  CreateBucketCommand,
  type CreateBucketCommandOutput,
  DeleteBucketCommand,
  ListObjectsV2Command,
  type S3Client,
} from '@aws-sdk/client-s3';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { findBucket } from '../../s3/findBucket.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';

/** Makes a bucket in one zone. Where the answer was lost, there is none. */
export async function createDirectoryBucket(
  client: () => S3Client,
  { name, zoneId }: { name: string; zoneId: string },
): Promise<CreateBucketCommandOutput | undefined> {
  const create = new CreateBucketCommand({
    Bucket: name,
    CreateBucketConfiguration: {
      Location: { Type: 'AvailabilityZone', Name: zoneId },
      Bucket: { Type: 'Directory', DataRedundancy: 'SingleAvailabilityZone' },
    },
  });
  return await sendOrFind(
    () => client().send(create),
    async () => (await findBucket(client(), name)) === 'open',
  );
}

/** Deletes an empty bucket, and never what is in it. */
export async function deleteDirectoryBucket(client: () => S3Client, name: string): Promise<void> {
  const count = await countFirst(client(), name);
  if (count) throw notEmpty(name);
  try {
    await sendOrFind(
      () => client().send(new DeleteBucketCommand({ Bucket: name })),
      async () => count !== undefined && (await findBucket(client(), name)) === 'free',
    );
  } catch (error) {
    // Unfinished uploads are in no listing.
    throw hasCode(error, 'BucketNotEmpty') ? notEmpty(name) : error;
  }
}

/** Nothing for those who may not list: S3 decides then. */
async function countFirst(client: S3Client, name: string): Promise<number | undefined> {
  try {
    const { KeyCount, Contents = [] } = await client.send(
      new ListObjectsV2Command({ Bucket: name, MaxKeys: 1 }),
    );
    return KeyCount ?? Contents.length;
  } catch {
    return undefined;
  }
}

function notEmpty(name: string): Error {
  return codedError(
    'BucketNotEmpty',
    `Directory bucket “${name}” still contains objects. Delete its objects first (and abort any in-progress multipart uploads), then delete the bucket.`,
  );
}
