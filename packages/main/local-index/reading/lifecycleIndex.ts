import type { InventoryRun } from '@corvane/bridge/local-index/inventory.ts';
import type { LifecycleCandidateQuery, LifecycleIndex } from '../../bucket-settings/index.ts';
import type { InventoryDb } from '../database/inventoryDb.ts';
import { covers, indexDataTime, tells } from './freshness.ts';

/** What lifecycle rules are priced by; nothing for a bucket that is not in the index. */
export function findLifecycleIndex(db: InventoryDb, bucket: string): LifecycleIndex | undefined {
  const run = db.getIndexedRun(bucket);
  if (!run) return undefined;
  const { objectCount, totalBytes } = run;
  return {
    inventory: { completedAt: indexDataTime(run).at, objectCount, totalBytes },
    provider: {
      findGap: (query) => gapIn(run, query),
      aggregate: (query) => db.aggregateLifecycleCandidates(query),
    },
  };
}

/** What is not in the report would count as nothing, and cost nothing. */
function gapIn(run: InventoryRun, { prefix, versions }: LifecycleCandidateQuery): string | undefined {
  if (!covers(run, prefix)) {
    return `The indexed inventory lists only objects whose keys begin with "${run.prefix}".`;
  }
  if (!tells(run, 'Size', 'LastModifiedDate', 'StorageClass')) {
    return 'The indexed inventory does not tell the sizes, dates and storage classes of objects.';
  }
  if (versions === 'noncurrent' && !tells(run, 'IsLatest')) {
    return 'The indexed inventory lists current versions only, and no older ones.';
  }
  return undefined;
}
