/*
 * Gathers age-based totals for a bucket from its local inventory index. A gap in what the index
 * knows of current objects fails the whole reading before any count, while a gap for noncurrent
 * versions only leaves that part undefined. Log prefixes are counted first and side by side, then
 * the bucket as a whole, step by step.
 */
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import type { LifecycleCandidateQuery, LifecycleIndex } from '../../bucket-settings/index.ts';
import type { InventoryEvidence, LogSource, ObjectAggregate, PricedAggregate } from '../rules/evidence.ts';
import { INTELLIGENT_TIERING_MIN_OBJECT_BYTES, isStandard } from '../rules/prices.ts';

/** Asks the local index how much of a bucket is old. Fails where that knows only a part of the bucket, or of its objects. */
export async function readInventoryEvidence(
  bucket: string,
  { inventory, provider }: LifecycleIndex,
  options: DetectionOptions,
  logSources: readonly LogSource[],
): Promise<InventoryEvidence> {
  const { standardAgeDays, noncurrentDays, logExpirationDays } = options;
  type Query = Pick<LifecycleCandidateQuery, 'olderThanDays'> & Partial<LifecycleCandidateQuery>;
  // The given query is spread last, so it overrides the defaults: all keys, all storage classes,
  // current versions.
  const whole = (query: Query): LifecycleCandidateQuery => ({
    bucket,
    prefix: '',
    exceptStorageClasses: [],
    versions: 'current',
    ...query,
  });
  const count = (query: Query) => provider.aggregate(whole(query));
  const gap = provider.findGap(whole({ olderThanDays: standardAgeDays }));
  if (gap) throw new Error(gap);

  // The filter means strictly greater. Taking off one byte lets in objects of exactly the minimum
  // size: 131,072 becomes 131,071.
  const forTiering = { objectSizeGreaterThan: INTELLIGENT_TIERING_MIN_OBJECT_BYTES - 1 };
  const noncurrent = { olderThanDays: noncurrentDays, versions: 'noncurrent' } as const;
  // Several log sources may write under one prefix; the set has it counted once.
  const prefixes = new Set(logSources.map(({ prefix }) => prefix));
  const logPrefixOlder: InventoryEvidence['logPrefixOlder'] = new Map(
    await Promise.all(
      [...prefixes].map(async (prefix) => {
        const old = await count({ prefix, olderThanDays: logExpirationDays });
        // Tiering counts need objects past both ages. With logs expiring after 30 days and a
        // Standard age of 90, the first count uses 30 and this one 90.
        const olderThanDays = Math.max(standardAgeDays, logExpirationDays);
        const eligible = await count({ prefix, olderThanDays, ...forTiering });
        return [prefix, { ...old, eligibleForTiering: standardOf(eligible) }] as const;
      }),
    ),
  );
  const { completedAt } = inventory;
  return {
    asOf: completedAt === undefined ? undefined : new Date(completedAt).toISOString(),
    standardOlder: standardOf(await count({ olderThanDays: standardAgeDays })),
    standardOlderEligibleForTiering: standardOf(
      await count({ olderThanDays: standardAgeDays, ...forTiering }),
    ),
    noncurrentOlder: provider.findGap(whole(noncurrent)) ? undefined : await count(noncurrent),
    logPrefixOlder,
  };
}

/**
 * A bucket without a Standard entry yields zeros rather than undefined, so callers can compare and
 * price without a check.
 */
function standardOf({ byStorageClass }: PricedAggregate): ObjectAggregate {
  const standard = byStorageClass.find(({ storageClass }) => isStandard(storageClass));
  return { objectCount: standard?.objectCount ?? 0, bytes: standard?.bytes ?? 0 };
}
