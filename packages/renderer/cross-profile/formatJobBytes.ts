import { inLargestUnit } from '../text/formatNumbers.ts';

const units = ['B', 'KiB', 'MiB', 'GiB', 'TiB'];

/** What a job has moved, as in "512 B" and "1.3 KiB". */
export function formatJobBytes(bytes = 0): string {
  const { amount, unit } = inLargestUnit(bytes, units);
  return `${unit === 'B' ? amount : amount.toFixed(1)} ${unit}`;
}
