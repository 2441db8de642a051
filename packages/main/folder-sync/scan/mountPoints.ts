import { readFileSync } from 'node:fs';

/** Where Linux has mounted something: of a folder of the same drive only this tells. Other systems have no such list. */
export function readMountPoints(): ReadonlySet<string> {
  let list = '';
  try {
    list = readFileSync('/proc/self/mountinfo', 'utf8');
  } catch {}
  const characterOf = (_escape: string, octal: string) => String.fromCharCode(Number.parseInt(octal, 8));
  const paths = list.split('\n').map((line) => line.split(' ')[4] ?? '');
  return new Set(paths.map((path) => path.replace(/\\(\d{3})/g, characterOf)));
}
