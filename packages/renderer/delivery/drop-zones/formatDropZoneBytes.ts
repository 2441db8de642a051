import { inLargestUnit } from '../../text/formatNumbers.ts';

/** As in "1.5 KB" and "100 MB". */
export function formatDropZoneBytes(bytes: number): string {
  const { amount, unit } = inLargestUnit(bytes);
  return `${Math.round(amount * 10) / 10} ${unit}`;
}
