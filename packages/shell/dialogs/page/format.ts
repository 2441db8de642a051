import type { Platform } from '../messages.ts';

const units = ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte', 'petabyte'];
const formats = units.map(
  (unit, power) =>
    new Intl.NumberFormat(undefined, {
      style: 'unit',
      unit,
      unitDisplay: power === 0 ? 'long' : 'short',
      maximumSignificantDigits: 3,
    }),
);

/** A size as the system's file manager counts it: Windows takes 1,024 bytes for a kilobyte, the others 1,000. */
export function sizeText(bytes: number, platform: Platform): string {
  const base = platform === 'windows' ? 1024 : 1000;
  let power = 0;
  let count = bytes;
  // From 999.5 on, three digits would no longer do.
  while (count >= 999.5 && power < units.length - 1) {
    count /= base;
    power++;
  }
  return formats[power]!.format(count);
}

const dates = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

export function dateText(time: number): string {
  return dates.format(time);
}
