import type { ListObjectVersionsCommandOutput, S3Client } from '@aws-sdk/client-s3';
import type { HistoryScan, HistoryScope } from '@corvane/bridge/history/timeTravel.ts';
import { codedError } from '../../errors/codedError.ts';
import { listVersionPage } from '../../s3/listing/listByMarkers.ts';
import { refuseEmptyPages } from '../../s3/listing/refuseListing.ts';

/** With this many versions and delete markers a scan ends, whatever else there is. */
export const SCAN_HARD_CAP = 200_000;

const DEFAULT_LIST_PAGE_SIZE = 1000;

/**
 * Reads the versions and delete markers of a scope in the order of their keys. `client` is asked anew before each request,
 * and while `read` deals with a page, the next one is on its way.
 */
export async function scanVersions(
  client: () => S3Client,
  { bucketName, prefix }: HistoryScope,
  read: (page: ListObjectVersionsCommandOutput) => void,
  mostEntries = SCAN_HARD_CAP,
): Promise<HistoryScan> {
  const ask = async (KeyMarker?: string, VersionIdMarker?: string) =>
    listVersionPage(client(), {
      Bucket: bucketName,
      Prefix: prefix || undefined,
      KeyMarker,
      VersionIdMarker,
      MaxKeys: DEFAULT_LIST_PAGE_SIZE,
    });
  const places = new Set<string>();
  let totalScanned = 0;
  let emptyPages = 0;
  for (let coming = ask(); ; ) {
    const page = await coming;
    const count = (page.Versions?.length ?? 0) + (page.DeleteMarkers?.length ?? 0);
    totalScanned += count;
    const truncated = totalScanned >= mostEntries;
    const { NextKeyMarker, NextVersionIdMarker } = page;
    if (truncated || !(page.IsTruncated ?? NextKeyMarker)) {
      read(page);
      return { totalScanned, truncated };
    }
    const place = JSON.stringify([NextKeyMarker, NextVersionIdMarker]);
    if (!NextKeyMarker || places.has(place))
      throw codedError(
        'InvalidPagination',
        'S3 returned missing or repeated version pagination markers. Retry or narrow the prefix.',
      );
    places.add(place);
    emptyPages = count ? 0 : emptyPages + 1;
    refuseEmptyPages(emptyPages);
    coming = ask(NextKeyMarker, NextVersionIdMarker || undefined);
    // This page may fail before anybody waits for it.
    coming.catch(() => {});
    read(page);
  }
}
