/*
 * Reads a bucket's versions page by page, up to a fixed number of pages, and hands the collected
 * entries to the evidence builder. A list that ends within the limit is passed on as complete;
 * otherwise it is marked as truncated, together with the key where reading stopped.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { listVersionsInRow, type VersionPage } from '../../s3/listing/listByMarkers.ts';
import type { VersionEvidence } from '../rules/evidence.ts';
import { buildVersionEvidence, type VersionEntry } from '../rules/versionEvidence.ts';

const MAX_VERSION_PAGES_PER_BUCKET = 5;

/** Reads the beginning of a bucket's list of versions. */
export async function readVersions(s3: S3Client, Bucket: string): Promise<VersionEvidence> {
  const entries: VersionEntry[] = [];
  let page: VersionPage | undefined;
  for (let pages = 0; pages < MAX_VERSION_PAGES_PER_BUCKET; pages++) {
    // Both markers are needed to go on: the versions of one key can be split between two pages.
    page = await listVersionsInRow(s3, {
      Bucket,
      MaxKeys: 1000,
      KeyMarker: page?.NextKeyMarker,
      VersionIdMarker: page?.NextVersionIdMarker,
    });
    entries.push(...entriesOf(page));
    if (!page.IsTruncated) return buildVersionEvidence(entries, false, undefined);
  }
  return buildVersionEvidence(entries, true, page?.NextKeyMarker ?? entries.at(-1)?.key);
}

function entriesOf({ entries }: VersionPage): VersionEntry[] {
  // Entries without a key are dropped. Delete markers carry no size and count as 0 bytes.
  return entries.flatMap(({ Key, IsLatest, LastModified, Size, StorageClass, isDeleteMarker }) =>
    Key
      ? {
          key: Key,
          isLatest: !!IsLatest,
          lastModifiedMs: LastModified?.getTime(),
          size: Size ?? 0,
          storageClass: StorageClass,
          deleteMarker: isDeleteMarker,
        }
      : [],
  );
}
