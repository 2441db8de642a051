import type { S3Client } from '@aws-sdk/client-s3';

/** What changes which objects a bucket holds. */
const changes = /^((Put|Copy|Delete|Rename)Objects?|CompleteMultipartUpload|DeleteBucket)Command$/;

/** Hears of the buckets at AWS in which this program changes objects. */
export type BucketListener = (bucketName: string) => void;

/** Tells of each change that a client makes when it begins, and when it has ended in whatever way. */
export function tellChanges(client: S3Client, listener: BucketListener): S3Client {
  client.middlewareStack.add(
    (next, { commandName = '' }) =>
      async (args) => {
        const { Bucket } = args.input as { Bucket?: string };
        if (!Bucket || !changes.test(commandName)) return await next(args);
        listener(Bucket);
        try {
          return await next(args);
        } finally {
          listener(Bucket);
        }
      },
    { name: 'corvaneTellChanges', step: 'initialize' },
  );
  return client;
}
