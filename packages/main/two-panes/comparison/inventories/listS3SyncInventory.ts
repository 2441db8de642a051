/*
 * Turns the listing of a place in a bucket into sync items, so that it can be compared with a
 * scanned folder. Keys are sorted out while listPlace lists, not afterwards, so unwanted ones take
 * no room within the limit.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { isOwnFile } from '../../../disk/ownFiles.ts';
import { normalizeSyncRelativePath } from '../../relativePath.ts';
import { listPlace } from '../listPlace.ts';
import type { Place } from '../place.ts';

interface S3Inventory {
  items: SyncItem[];
  truncated: boolean;
  pages: number;
}

/** Lists up to so many objects of a place as files; the markers of folders are none. */
export async function listS3SyncInventory(
  client: () => S3Client,
  place: Place,
  limit: number,
): Promise<S3Inventory> {
  const nameOf = (key: string) => key.slice(place.prefix.length);
  const isWanted = (key: string) => !key.endsWith('/') && !isOwnFile(nameOf(key));
  const { objects, ...listing } = await listPlace(client, place, limit, isWanted);
  // Under the prefix "a/", the key "a/b.txt" is compared as "b.txt", once normalised, while
  // realName keeps the whole key.
  const items = objects.map(({ key, size, lastModified, eTag }) => ({
    relativePath: normalizeSyncRelativePath(nameOf(key)),
    realName: key,
    size,
    modifiedAt: lastModified,
    eTag,
  }));
  return { items, ...listing };
}
