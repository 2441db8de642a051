import { inLargestUnit } from '../../text/formatNumbers.ts';

const units = ['Bytes', 'KB', 'MB', 'GB', 'TB', 'PB', 'EB', 'ZB', 'YB'];
const step = 1024;
const day = 86_400_000;

/** A size as short as it can be written: "1.5 MB", "200 KB". */
export function formatUploadBytes(bytes: number): string {
  const { amount, unit } = inLargestUnit(bytes, units);
  return `${Number(amount.toFixed(2))} ${unit}`;
}

/** "12.3 MB/s"; nothing while the speed is unknown. */
export function formatUploadSpeed(bytesPerSecond = 0): string {
  if (!(bytesPerSecond > 0)) return '';
  if (bytesPerSecond >= step ** 3) return `${(bytesPerSecond / step ** 3).toFixed(2)} GB/s`;
  if (bytesPerSecond >= step ** 2) return `${(bytesPerSecond / step ** 2).toFixed(1)} MB/s`;
  if (bytesPerSecond >= step) return `${(bytesPerSecond / step).toFixed(0)} KB/s`;
  return `${Math.round(bytesPerSecond)} B/s`;
}

/** "2 min 5 sec"; nothing when it is unknown, or more than a day, which nobody can foretell. */
export function formatUploadDuration(milliseconds = 0): string {
  if (!(milliseconds > 0 && milliseconds <= day)) return '';
  const seconds = Math.round(milliseconds / 1000);
  const minutes = Math.floor(seconds / 60);
  if (minutes >= 60) return `${Math.floor(minutes / 60)} hr ${minutes % 60} min`;
  return minutes > 0 ? `${minutes} min ${seconds % 60} sec` : `${seconds} sec`;
}
