const units = ['B', 'KB', 'MB', 'GB', 'TB', 'PB'];

/** A size in bytes as people read it: "1.00 KB"; "—" when it is unknown. */
export function formatObjectSize(bytes: number | undefined): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return '—';
  let amount = bytes;
  let unit = 0;
  while (amount >= 1024 && unit < units.length - 1) {
    amount /= 1024;
    unit++;
  }
  return `${unit === 0 ? Math.floor(amount) : amount.toFixed(2)} ${units[unit]}`;
}

const grouped = new Intl.NumberFormat();

/** A number as the user's country groups its digits. */
export function formatCount(count: number): string {
  return grouped.format(count);
}
