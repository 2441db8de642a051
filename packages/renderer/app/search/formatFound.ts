const units = ['B', 'KB', 'MB', 'GB', 'TB', 'PB'];

/** A size in bytes as in "1.50 KB". */
export function formatSize(bytes: number): string {
  if (bytes === 0) return '0 B';
  const power = Math.min(units.length - 1, Math.floor(Math.log2(bytes) / 10));
  return `${(bytes / 1024 ** power).toFixed(2)} ${units[power]}`;
}

/** The local day of a moment in ISO 8601, or a dash when none is given. */
export function formatDay(moment: string): string {
  return moment ? new Date(moment).toLocaleDateString() : '-';
}

/** As in "1 bucket" and "2 buckets". */
export function counted(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? '' : 's'}`;
}
