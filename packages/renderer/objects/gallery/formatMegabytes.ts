const whole = new Intl.NumberFormat(undefined, { maximumFractionDigits: 0 });

/** An amount of data that only grows: "0 MB", "<0.1 MB", "5.0 MB", "1,024 MB". */
export function formatMegabytes(bytes: number): string {
  const megabytes = bytes / 1024 ** 2;
  if (!(megabytes > 0 && Number.isFinite(megabytes))) return '0 MB';
  if (megabytes < 0.1) return '<0.1 MB';
  return `${megabytes < 100 ? megabytes.toFixed(1) : whole.format(megabytes)} MB`;
}
