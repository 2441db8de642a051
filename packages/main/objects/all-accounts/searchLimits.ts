/** How much a search across accounts takes of each bucket. */
export interface SearchLimits {
  maxResultsPerBucket: number;
  maxObjectsScannedPerBucket: number;
}

/** Puts what the window wants within its bounds. */
export function normalizeGlobalSearchLimits(
  wanted: {
    [Limit in keyof SearchLimits]?: unknown;
  },
): SearchLimits {
  return {
    maxResultsPerBucket: within(1, 100, wanted.maxResultsPerBucket, 50),
    maxObjectsScannedPerBucket: within(1000, 100_000, wanted.maxObjectsScannedPerBucket, 10_000),
  };
}

function within(least: number, most: number, wanted: unknown, otherwise: number): number {
  if (typeof wanted !== 'number' || Number.isNaN(wanted)) return otherwise;
  return Math.min(most, Math.max(least, Math.trunc(wanted)));
}
