const units = ['B', 'KiB', 'MiB', 'GiB', 'TiB', 'PiB'];

/** A size in few letters, as in "1.5 GiB". */
export function formatBytesShort(bytes: number): string {
  let rest = Number.isFinite(bytes) ? Math.max(0, bytes) : 0;
  let unit = 0;
  while (rest >= 1024 && unit < units.length - 1) {
    rest /= 1024;
    unit += 1;
  }
  return `${rest.toFixed(rest >= 100 || unit === 0 ? 0 : 1)} ${units[unit]}`;
}

/** An amount within a sentence. */
export function usd(amount: number): string {
  return amount > 0 && amount < 0.01 ? '<$0.01' : `$${amount.toFixed(2)}`;
}
