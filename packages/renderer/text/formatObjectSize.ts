import { inLargestUnit } from './formatNumbers.ts';

/** A size in bytes as people read it: "1.00 KB"; "—" when it is unknown. */
export function formatObjectSize(bytes: number | undefined): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return '—';
  const { amount, unit } = inLargestUnit(bytes);
  return `${unit === 'B' ? Math.floor(amount) : amount.toFixed(2)} ${unit}`;
}
