import { inLargestUnit } from '../../text/formatNumbers.ts';

/** A size in bytes as in "1.50 KB". */
export function formatSize(bytes: number): string {
  if (bytes === 0) return '0 B';
  const { amount, unit } = inLargestUnit(bytes);
  return `${amount.toFixed(2)} ${unit}`;
}

/** The local day of a moment in ISO 8601, or a dash when none is given. */
export function formatDay(moment: string): string {
  return moment ? new Date(moment).toLocaleDateString() : '-';
}
