import { inLargestUnit } from '../text/formatNumbers.ts';

const units = ['B', 'KB', 'MB', 'GB', 'TB'];

/** A size as in "1.5 KB"; "—" for nothing. */
export function formatPaneBytes(bytes: number): string {
  if (bytes === 0) return '—';
  const { amount, unit } = inLargestUnit(bytes, units);
  return `${amount.toFixed(1)} ${unit}`;
}
