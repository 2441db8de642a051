import { ListObjectsV2Command, type S3Client } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';

/** How far somebody has come through a folder, and in how many milliseconds. */
export interface Progress {
  bucketName: string;
  prefix: string;
  time: number;
  keys: number;
  /** Where to go on; none at the start and at the end. */
  continuationToken?: string | undefined;
}

export const atStartOf = (bucketName: string, prefix: string): Progress => ({
  bucketName,
  prefix,
  time: 0,
  keys: 0,
});

/** Goes on by so many pages of 1,000 keys as the window does: each is asked of the main process. */
export async function listInProgram(page: Page, from: Progress, pages: number): Promise<Progress> {
  return await page.evaluate(
    async ({ from, pages }) => {
      let { bucketName, prefix, time, keys, continuationToken } = from;
      const start = performance.now();
      for (let count = 0; count < pages && (count === 0 || continuationToken); count += 1) {
        const reply = await api.listObjectsForBucket({
          bucketName,
          prefix,
          continuationToken,
          maxKeys: 1000,
        });
        if (!reply.success) throw new Error(reply.error);
        keys += reply.objects.length;
        continuationToken = reply.nextContinuationToken;
      }
      time += performance.now() - start;
      return { bucketName, prefix, time, keys, continuationToken };
    },
    { from, pages },
  );
}

/** Does the same with nothing but the SDK's client. */
export async function listWithSdk(client: S3Client, from: Progress, pages: number): Promise<Progress> {
  let { bucketName, prefix, time, keys, continuationToken } = from;
  const start = performance.now();
  for (let count = 0; count < pages && (count === 0 || continuationToken); count += 1) {
    const reply = await client.send(
      new ListObjectsV2Command({
        Bucket: bucketName,
        Prefix: prefix,
        Delimiter: '/',
        ContinuationToken: continuationToken,
        MaxKeys: 1000,
      }),
    );
    keys += reply.Contents?.length ?? 0;
    continuationToken = reply.NextContinuationToken;
  }
  time += performance.now() - start;
  return { bucketName, prefix, time, keys, continuationToken };
}
