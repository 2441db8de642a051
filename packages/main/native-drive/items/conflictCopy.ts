/** The key of "report.docx" beside a newer one of others: "report (conflict 2026-10-26 0012).docx". */
export function conflictCopyRelativeKey(relativeKey: string, time: Date, attempt = 1): string {
  const start = relativeKey.lastIndexOf('/') + 1;
  const name = relativeKey.slice(start);
  const dot = name.lastIndexOf('.');
  const hasExtension = dot > 0 && dot < name.length - 1;
  const stem = hasExtension ? name.slice(0, dot) : name;
  const extension = hasExtension ? name.slice(dot) : '';
  const two = (number: number) => String(number).padStart(2, '0');
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-');
  const stamp = `${day} ${two(time.getHours())}${two(time.getMinutes())}`;
  const end = ` (conflict ${stamp}${attempt > 1 ? ` ${attempt}` : ''})${extension}`;
  return relativeKey.slice(0, start) + shortened(stem, 255 - Buffer.byteLength(end)) + end;
}

/** No file of this computer can have a longer name, and the drive would not show the copy. */
function shortened(stem: string, mostBytes: number): string {
  let short = stem;
  while (Buffer.byteLength(short) > mostBytes) short = [...short].slice(0, -1).join('');
  return short;
}
