import { inLargestUnit } from '../../text/formatNumbers.ts';

/** A size with about three digits, as "1.50 KB", "15.0 KB" and "150 KB". */
export function formatPropertiesBytes(bytes: number): string {
  const { amount, unit } = inLargestUnit(bytes);
  const decimals = unit === 'B' || amount >= 100 ? 0 : amount >= 10 ? 1 : 2;
  return `${amount.toFixed(decimals)} ${unit}`;
}
