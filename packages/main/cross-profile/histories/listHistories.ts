import type { S3Client } from '@aws-sdk/client-s3';
import { readVersioning } from '../../bucket-settings/index.ts';
import { isDefiniteRefusal, isNotImplemented } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { everyPage } from '../../s3/listing/everyPage.ts';
import { listVersionsInRow } from '../../s3/listing/listByMarkers.ts';
import { invalidAnswer } from '../../s3/listing/refuseListing.ts';
import type { ListedVersion, TransferItem } from '../transferItem.ts';
import type { Side } from '../transferRun.ts';

/** As many keys come at once, at most. */
const mostKeys = 500;

/** The histories of a folder behind a key, page by page: each key comes once, as a whole. */
export async function* listHistories(
  source: Side,
  after: string | undefined,
): AsyncGenerator<TransferItem[]> {
  let items: TransferItem[] = [];
  let key: string | undefined;
  // By their ids: some servers begin a page with what has ended the one before.
  let newestFirst = new Map<string, ListedVersion>();
  const finish = () => {
    if (key !== undefined) items.push({ key, versions: [...newestFirst.values()].reverse() });
  };
  for await (const entries of everyPage((place?: Position) =>
    listChanges(source, place ?? { KeyMarker: after }),
  )) {
    for (const { key: listed, ...version } of entries) {
      if (listed === after) continue;
      if (listed !== key) {
        finish();
        [key, newestFirst] = [listed, new Map()];
      }
      newestFirst.set(version.versionId, version);
      if (items.length < mostKeys) continue;
      yield items;
      items = [];
    }
    // The next page may have more of the last key.
    if (items.length) yield items;
    items = [];
  }
  finish();
  if (items.length) yield items;
}

/** The history of one key; empty when it has none. */
export async function readHistory(
  { client, location }: Side,
  key: string,
): Promise<TransferItem['versions'] & object> {
  // The key itself comes before all others that begin like it.
  for await (const [first] of listHistories({ client, location: { ...location, prefix: key } }, undefined))
    return (first?.key === key && first.versions) || [];
  return [];
}

type Place = Pick<Side, 'location'> & { client: S3Client };

/** Whether a bucket may have more than one version of an object. Who may not know whether it keeps them has to expect it. */
export async function hasHistory({ client, location }: Place): Promise<boolean> {
  try {
    return (await withS3CopyRetry(() => readVersioning(client, location.bucket))).status !== 'Disabled';
  } catch (error) {
    if (isDefiniteRefusal(error)) return true;
    throw error;
  }
}

/**
 * Fails unless the destination keeps versions: without that, each version would replace the one before for good. A source
 * without a history has nothing to lose.
 */
export async function requireVersioning(source: Place, { client, location }: Place): Promise<void> {
  const { status } = await withS3CopyRetry(() => readVersioning(client, location.bucket));
  if (status === 'Enabled' || !(await hasHistory(source))) return;
  const kept = status === 'Suspended' ? 'no new versions at the moment' : 'no versions';
  throw codedError(
    'VersioningNotEnabled',
    `The destination bucket "${location.bucket}" keeps ${kept}, so only the last one of each object would remain. Turn its versioning on, or transfer "Current versions only".`,
  );
}

interface Position {
  KeyMarker?: string | undefined;
  VersionIdMarker?: string | undefined;
  MaxKeys?: number | undefined;
}

/** A page of versions and delete markers under the prefix, the newest of each key first. */
export async function listChanges({ client, location }: Side, place: Position) {
  const folder = { Bucket: location.bucket, Prefix: location.prefix || undefined };
  try {
    const page = await withS3CopyRetry(() => listVersionsInRow(client, { ...folder, ...place }));
    const { entries, IsTruncated, NextKeyMarker, NextVersionIdMarker } = page;
    if (IsTruncated && !NextKeyMarker) throw invalidAnswer('The server listed only a part of the versions.');
    return {
      entries: entries.map(({ Key: key = '', VersionId: versionId = 'null', isDeleteMarker }) => ({
        key,
        versionId,
        ...(isDeleteMarker && { isDeletion: true as const }),
      })),
      next:
        IsTruncated !== false && NextKeyMarker
          ? { KeyMarker: NextKeyMarker, VersionIdMarker: NextVersionIdMarker || undefined }
          : undefined,
    };
  } catch (error) {
    if (!isNotImplemented(error)) throw error;
    throw codedError(
      'NotImplemented',
      'The server does not list versions. Transfer "Current versions only" instead.',
    );
  }
}
