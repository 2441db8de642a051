const grouped = new Intl.NumberFormat();

/** A number as the user's country groups its digits. */
export function formatCount(count: number): string {
  return grouped.format(count);
}

/** As in "1 bucket" and "1,234 buckets". */
export function pluralizeCount(count: number, noun: string): string {
  return `${formatCount(count)} ${noun}${count === 1 ? '' : 's'}`;
}

/** As in "1 bucket" and "1,234 buckets", with words of its own for none. */
export function countOr(none: string, count: number, noun: string): string {
  return count === 0 ? none : pluralizeCount(count, noun);
}

const byteUnits = ['B', 'KB', 'MB', 'GB', 'TB', 'PB'];

/** Bytes in the largest unit of which there is at least one: 1536 are 1.5 "KB". Each unit is 1024 of the one before. */
export function inLargestUnit(bytes: number, units: readonly string[] = byteUnits) {
  let amount = bytes;
  let unit = 0;
  while (amount >= 1024 && unit < units.length - 1) {
    amount /= 1024;
    unit++;
  }
  return { amount, unit: units[unit]! };
}
