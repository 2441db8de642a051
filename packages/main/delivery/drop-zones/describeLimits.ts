/** What people call types of files. */
const typeNames: Record<string, string> = {
  'image/': 'images',
  'video/': 'videos',
  'audio/': 'audio',
  'text/': 'text',
  'application/pdf': 'PDF',
  'application/msword': 'Word',
  'application/vnd.': 'Office documents',
  'application/zip': 'ZIP',
  'application/x-tar': 'TAR',
  'application/gzip': 'GZIP',
};

/** Such as "PDF, Word, Office documents". */
export function describeTypes(types: readonly string[]): string {
  // Only exact keys are renamed; others stay as written, so `image/png` and `text/` give
  // "Image/png, text".
  const text = types.map((type) => typeNames[type] ?? type).join(', ');
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/** Such as "1.5 GB". */
export function describeSize(bytes: number): string {
  const units = ['bytes', 'KB', 'MB', 'GB'];
  let unit = 0;
  let amount = bytes;
  // Tests the rounded amount, so that 1048575 bytes become "1 MB" and not "1024 KB". Beyond the
  // last unit the number just grows, as in "2048 GB".
  while (Math.round(amount * 10) / 10 >= 1024 && unit < units.length - 1) {
    amount /= 1024;
    unit++;
  }
  return `${Math.round(amount * 10) / 10} ${units[unit]}`;
}
