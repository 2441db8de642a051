import { inLargestUnit } from '../../formatNumbers.ts';

/** A size with about three digits, as "1.50 KB", "15.0 KB" and "150 KB". */
export function formatPropertiesBytes(bytes: number): string {
  const { amount, unit } = inLargestUnit(bytes);
  const decimals = unit === 'B' || amount >= 100 ? 0 : amount >= 10 ? 1 : 2;
  return `${amount.toFixed(decimals)} ${unit}`;
}

const dollars = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' });
const partsOfCents = new Intl.NumberFormat('en-US', {
  style: 'currency',
  currency: 'USD',
  minimumFractionDigits: 4,
  maximumFractionDigits: 6,
});

/** An amount in dollars, with more decimals where cents would say nothing. */
export function formatPropertiesUsd(amount: number): string {
  return (amount > 0 && amount < 0.01 ? partsOfCents : dollars).format(amount);
}
