import { inLargestUnit } from '../../../text/formatNumbers.ts';

/** A size as in "512 B", "1.5 KB" and "2.25 GB". */
export function formatDiffSize(bytes: number): string {
  const { amount, unit } = inLargestUnit(bytes, ['B', 'KB', 'MB', 'GB']);
  if (unit === 'B') return `${amount} B`;
  return `${amount.toFixed(unit === 'GB' ? 2 : 1)} ${unit}`;
}
