const smallest = 64 * 1024;
const largest = 1024 * 1024 * 1024;

/** A limit in bytes per second, where 0 or nothing is no limit. Refuses what cannot be one. */
export function normalizeBandwidthLimit(value: unknown): number {
  const limit = Number(value ?? 0);
  if (!Number.isInteger(limit) || limit < 0) {
    throw new Error('Bandwidth limit must be a non-negative whole number of bytes per second');
  }
  if (limit > 0 && limit < smallest) {
    throw new Error('Bandwidth limit must be unlimited or at least 64 KiB/s');
  }
  if (limit > largest) throw new Error('Bandwidth limit cannot exceed 1 GiB/s');
  return limit;
}

/** The smaller of two limits, of which either may be none. */
export function smallerLimit(globalLimit: number, localLimit = 0): number {
  const limits = [globalLimit, localLimit].filter((limit) => Number.isFinite(limit) && limit > 0);
  return limits.length > 0 ? Math.min(...limits) : 0;
}
