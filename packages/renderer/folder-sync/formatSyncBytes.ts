import { inLargestUnit } from '../text/formatNumbers.ts';

const units = ['B', 'KB', 'MB', 'GB', 'TB'];

/** A size as in "512 B", "1.5 KB" and "2 GB". */
export function formatSyncBytes(bytes: number): string {
  const { amount, unit } = inLargestUnit(bytes, units);
  return `${Number(amount.toFixed(1))} ${unit}`;
}
