import type { InventoryRun, LocalIndexStatus } from '@corvane/bridge/local-index/inventory.ts';
import type { InventoryDb } from '../database/inventoryDb.ts';
import { plainName } from '../formats/rowReader.ts';

/** A day, in milliseconds. */
export const LOCAL_INDEX_FRESH_MS = 86_400_000;

/** S3 did not exist before. */
const MIN_PLAUSIBLE_REPORT_MS = Date.UTC(2006, 0, 1);

/** The moment that a run's report describes: when S3 began it, and only without that when it was read in. */
export function indexDataTime(
  run: Pick<InventoryRun, 'completedAt' | 'manifestCreationTimestamp'> | undefined,
): { at?: number; basis?: LocalIndexStatus['updatedAtBasis'] } {
  const { completedAt, manifestCreationTimestamp: reportedAt = 0 } = run ?? {};
  const isPlausible = reportedAt >= MIN_PLAUSIBLE_REPORT_MS && reportedAt <= (completedAt || reportedAt);
  if (isPlausible) return { at: reportedAt, basis: 'report' };
  return completedAt ? { at: completedAt, basis: 'ingest' } : {};
}

/** What the index knows of a bucket, and how old that is. */
export function getLocalIndexStatus(bucket: string, db: InventoryDb, now = Date.now()): LocalIndexStatus {
  const run = db.getIndexedRun(bucket);
  if (!run) return notIndexed;
  const { at, basis } = indexDataTime(run);
  const ageMs = at === undefined ? undefined : Math.max(0, now - at);
  return {
    indexed: true,
    updatedAt: at,
    updatedAtBasis: basis,
    ingestedAt: run.completedAt,
    objectCount: run.objectCount,
    ageMs,
    fresh: ageMs !== undefined && ageMs < LOCAL_INDEX_FRESH_MS,
    freshForMs: LOCAL_INDEX_FRESH_MS,
    changedSince: at === undefined || db.isChangedSince(bucket, at),
    ...(run.prefix && { prefix: run.prefix }),
  };
}

export const notIndexed: LocalIndexStatus = {
  indexed: false,
  fresh: false,
  freshForMs: LOCAL_INDEX_FRESH_MS,
};

/** Whether a report lists every key that begins with a prefix. */
export const covers = ({ prefix = '' }: { prefix?: string | undefined }, wanted = '') =>
  wanted.startsWith(prefix);

/** Whether a report tells something of each object: otherwise all of them would look alike in it. */
export const tells = ({ fields = [] }: InventoryRun, ...wanted: string[]) =>
  wanted.every((field) => fields.some((known) => plainName(known) === plainName(field)));
