import type { IndexListing } from '@corvane/bridge/local-index/inventory.ts';
import { isFilled, isText, numberWithin, requireInput } from '../../requests/inputs.ts';
import type { InventoryDb } from '../database/inventoryDb.ts';
import { makeLocalIndexContinuationToken, parseLocalIndexContinuationToken } from './continuationToken.ts';
import { covers, getLocalIndexStatus, tells } from './freshness.ts';
import { millisecondsSince } from './keySearch.ts';

const pageSize = numberWithin(1, 1000, Math.floor);

interface BrowseRequest {
  bucket: string;
  prefix?: string | undefined;
  continuationToken?: string | undefined;
  maxKeys?: number | undefined;
}

/**
 * One page of a folder. A listing begins in the index only where that shows what S3 would show: all keys of the folder, as they
 * were less than a day ago, with nothing changed by this program since. It then goes on there.
 */
export async function browseIndex(
  { bucket: name, prefix = '', continuationToken, maxKeys }: BrowseRequest,
  db: InventoryDb,
): Promise<Exclude<IndexListing, { success: false }>> {
  requireInput(isFilled(name), 'bucket is required');
  const bucket = name.trim();
  requireInput(isText(prefix) && prefix.length <= 1024, 'prefix is invalid');
  const limit = pageSize(Number(maxKeys) || undefined, 100);
  const offset = parseLocalIndexContinuationToken(continuationToken);
  const run = db.getIndexedRun(bucket);
  const { fresh, changedSince, updatedAt } = getLocalIndexStatus(bucket, db);
  const isShown = continuationToken || (fresh && !changedSince);
  if (!run || !isShown || !covers(run, prefix) || !tells(run, 'Size', 'LastModifiedDate', 'StorageClass')) {
    return { success: true, indexed: false, objects: [] };
  }
  const start = performance.now();
  const { totalChildren, objects } = await db.browse({ bucket, prefix, limit, offset });
  const next = offset + objects.length;
  const isTruncated = next < totalChildren;
  return {
    success: true,
    indexed: true,
    objects,
    isTruncated,
    ...(isTruncated && { nextContinuationToken: makeLocalIndexContinuationToken(next) }),
    totalChildren,
    indexUpdatedAt: updatedAt!,
    latencyMs: millisecondsSince(start),
  };
}
