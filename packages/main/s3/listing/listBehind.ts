import type { ListObjectsV2CommandInput, S3Client } from '@aws-sdk/client-s3';
import { withS3CopyRetry } from '../copying/copyRetry.ts';
import { FolderListing, type ListedObject } from './folderListing.ts';
import { listPage } from './listPage.ts';
import { invalidAnswer } from './refuseListing.ts';

/**
 * The objects of a folder behind a key, page by page, for work that can go on there later. When the server stops before the
 * end it fails, and `remedy` tells the user what to do about the rest.
 */
export async function* listBehind(
  client: S3Client,
  folder: ListObjectsV2CommandInput,
  lastKey: string | undefined,
  remedy: string,
): AsyncGenerator<ListedObject[]> {
  const listing = new FolderListing((token) => {
    const place = token ? { ContinuationToken: token } : { StartAfter: lastKey };
    return withS3CopyRetry(() => listPage(client, { ...folder, ...place }));
  });
  yield* listing;
  if (listing.isCutShort) throw invalidAnswer(`The server listed only a part of the folder. ${remedy}`);
}
