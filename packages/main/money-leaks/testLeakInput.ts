import type { BucketLeakInput, ObjectAggregate, OldLogs, PricedAggregate } from './rules/evidence.ts';

export const GIB = 1024 ** 3;
export const day = 86_400_000;
export const now = Date.UTC(2027, 0, 11);

/** For tests: a bucket of which nothing is known but that it has no lifecycle rules, and what a test adds to it. */
export function bucketInput(more: Partial<BucketLeakInput> = {}): BucketLeakInput {
  return {
    bucket: 'films',
    region: 'us-east-1',
    nowMs: now,
    versioning: 'Disabled',
    lifecycle: { rules: [] },
    logSources: [],
    ...more,
  };
}

/** For tests: objects of one storage class in the local index. */
export function aggregate(gibibytes: number, storageClass = 'STANDARD'): PricedAggregate & ObjectAggregate {
  const objects = { objectCount: 1000, bytes: gibibytes * GIB };
  return { ...objects, byStorageClass: [{ storageClass, ...objects }] };
}

export function oldLogs(gibibytes: number, storageClass = 'STANDARD'): OldLogs {
  const logs = aggregate(gibibytes, storageClass);
  return { ...logs, eligibleForTiering: storageClass === 'STANDARD' ? logs : { objectCount: 0, bytes: 0 } };
}
