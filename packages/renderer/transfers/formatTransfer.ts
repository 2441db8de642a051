import { inLargestUnit } from '../text/formatNumbers.ts';

/** Bytes in a few digits, as in "512 B", "1.5 KB" and "120 MB"; "—" when they are unknown. */
export function formatTransferBytes(bytes: number | undefined): string {
  if (bytes === undefined || !Number.isFinite(bytes)) return '—';
  const { amount, unit } = inLargestUnit(bytes);
  return `${amount.toFixed(unit === 'B' || amount >= 100 ? 0 : 1)} ${unit}`;
}

/** Bytes per second; nothing while nothing moves. */
export function formatTransferRate(rate: number | undefined): string | undefined {
  return rate && rate > 0 ? `${formatTransferBytes(rate)}/s` : undefined;
}

/** Seconds as in "40s left", "12 min left" and "2 h 5 min left"; nothing when they are unknown. */
export function formatTimeLeft(seconds: number | undefined): string | undefined {
  if (seconds === undefined) return undefined;
  if (seconds < 60) return `${seconds}s left`;
  const minutes = Math.round(seconds / 60);
  return seconds < 3600 ? `${minutes} min left` : `${Math.floor(minutes / 60)} h ${minutes % 60} min left`;
}
