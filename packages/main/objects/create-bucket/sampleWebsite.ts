import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { HeadObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { isFailedCondition } from '../../errors/awsErrors.ts';
import { resourcesFolder } from '../../resourcesFolder.ts';
import { writeIfFree } from '../../s3/writeIfFree.ts';
import type { NewBucket, StageWork } from './newBucket.ts';
import { isWebsite, pagesOf } from './website.ts';

/** Gives a new website pages to begin with. Never replaces an object. */
export const uploadSampleWebsite: StageWork = async (bucket) => {
  const { options } = bucket;
  if (!isWebsite(options)) return 'skipped';
  const { index, error } = pagesOf(options);
  const indexPage = await readSample('index.html');
  if (!indexPage) return 'skipped';
  await uploadPage(bucket, index, indexPage, 'index');
  // Websites that find their pages by themselves have one page for both.
  const errorPage = error && error !== index ? await readSample('error.html') : undefined;
  if (errorPage) await uploadPage(bucket, error, errorPage, 'error-page');
  return 'success';
};

/** Nothing where the program was installed without its sample pages. */
async function readSample(name: string): Promise<Buffer | undefined> {
  try {
    return await readFile(join(resourcesFolder, 'sample-website', name));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

async function uploadPage(
  { client, bucketName: Bucket }: NewBucket,
  Key: string,
  Body: Buffer,
  name: string,
): Promise<void> {
  const ContentType = 'text/html; charset=utf-8';
  try {
    await writeIfFree(client(), Bucket, Key, (condition) =>
      client().send(new PutObjectCommand({ Bucket, Key, Body, ContentType, ...condition })),
    );
  } catch (error) {
    // The user may have a page there by now, and a first try whose answer got lost has left this one.
    if (isFailedCondition(error)) return;
    throw error;
  }
  const { ContentLength } = await client().send(new HeadObjectCommand({ Bucket, Key }));
  if (ContentLength !== Body.length)
    throw new Error(`Sample website ${name} verification returned a different content length.`);
}
