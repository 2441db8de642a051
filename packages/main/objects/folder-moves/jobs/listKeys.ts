/*
 * Walks the listing of one prefix and hands out its keys an array at a time, with each page
 * request going through the copy retry. A listing that breaks off is reported only after the keys
 * that did arrive were handed out.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { withS3CopyRetry } from '../../copying/copyRetry.ts';
import { everyPage } from '../../listing/everyPage.ts';
import { listPage } from '../../listing/listPage.ts';
import { invalidAnswer } from '../../listing/refuseListing.ts';

export interface ListedFolder {
  bucketName: string;
  sourcePrefix: string;
  pageSize: number;
}

/** Lists the keys of a folder that is being moved, page by page, from behind a key on. */
export async function* listKeys(
  client: S3Client,
  { bucketName, sourcePrefix, pageSize }: ListedFolder,
  lastKey?: string,
): AsyncGenerator<string[]> {
  let isCutShort = false;
  const pages = everyPage(async (ContinuationToken?: string) => {
    // Only the first request starts behind lastKey; from then on the token carries the position.
    const place = ContinuationToken ? { ContinuationToken } : { StartAfter: lastKey };
    const page = await withS3CopyRetry(() =>
      listPage(client, { Bucket: bucketName, Prefix: sourcePrefix, MaxKeys: pageSize, ...place }),
    );
    const next = page.NextContinuationToken;
    isCutShort = page.IsTruncated === true && !next;
    return { entries: (page.Contents ?? []).map(({ Key }) => ({ key: Key! })), next };
  });
  // Empty pages are passed over, so whoever reads this gets at least one key each time.
  for await (const page of pages) if (page.length > 0) yield page.map(({ key }) => key);
  if (isCutShort)
    throw invalidAnswer('The server listed only a part of the folder. Resume the move for the rest.');
}
