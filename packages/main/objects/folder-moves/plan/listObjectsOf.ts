import type { S3Client } from '@aws-sdk/client-s3';
import { everyPage } from '../../listing/everyPage.ts';
import { listPage } from '../../listing/listPage.ts';

export interface ListedObject {
  key: string;
  size: number;
  storageClass: string;
}

interface Listing {
  bucketName: string;
  prefix: string;
  /** Once so many were listed, no further page is used. */
  most: number;
}

/** Hands out the objects of a folder page by page. Answers how many pages were asked for, and whether those were all. */
export async function listObjectsOf(
  client: () => S3Client,
  { bucketName, prefix, most }: Listing,
  onPage: (objects: ListedObject[]) => void,
): Promise<{ pages: number; isWhole: boolean }> {
  let pages = 0;
  let listed = 0;
  let isCutShort = false;
  const listing = everyPage(async (ContinuationToken?: string) => {
    pages++;
    const page = await listPage(client(), { Bucket: bucketName, Prefix: prefix, ContinuationToken });
    const entries = (page.Contents ?? []).map(({ Key = '', Size = 0, StorageClass = 'STANDARD' }) => ({
      key: Key,
      size: Size,
      storageClass: StorageClass,
    }));
    const next = page.NextContinuationToken;
    isCutShort = page.IsTruncated === true && !next;
    return { entries, next };
  });
  for await (const objects of listing) {
    if (objects.length > 0 && listed >= most) return { pages, isWhole: false };
    listed += objects.length;
    onPage(objects);
  }
  return { pages, isWhole: !isCutShort };
}
