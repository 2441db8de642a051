import { formatCount, inLargestUnit } from '../../text/formatNumbers.ts';

/** Three digits of a size, as in "1.50 KB" and "150 KB"; "—" for an unknown one. */
export function formatParkedBytes(bytes: number | undefined): string {
  if (bytes === undefined) return '—';
  const { amount, unit } = inLargestUnit(Math.max(0, bytes));
  const decimals = unit === 'B' || amount >= 100 ? 0 : amount >= 10 ? 1 : 2;
  return `${amount.toFixed(decimals)} ${unit}`;
}

/** What something costs in a month; "—" where nobody knows. */
export function formatMonthlyUsd(usd: number | undefined): string {
  if (usd === undefined) return '—';
  if (usd <= 0) return '$0.00';
  return usd < 0.01 ? '<$0.01' : `$${usd.toFixed(2)}`;
}

/** As in "3 days ago", "1 mo ago" and "2 yr ago". */
export function formatUploadAge(days: number | undefined): string {
  if (days === undefined) return '—';
  if (days <= 0) return 'today';
  if (days < 30) return days === 1 ? '1 day ago' : `${formatCount(days)} days ago`;
  return days < 365 ? `${Math.floor(days / 30)} mo ago` : `${Math.floor(days / 365)} yr ago`;
}
