import { closeSync, openSync, readSync } from 'node:fs';

const lineLength = 32;

/** The content of a file that nobody else writes: so many times the same line. What is cut, mixed or empty is no such content. */
export function contentOf(id: string, lines = 1): Buffer {
  const line = `${id} ${lines} `.padEnd(lineLength - 1, '.');
  return Buffer.alloc(lineLength * lines, `${line}\n`);
}

/** Whose content this is; nothing when it is not whole. */
export function idOf(bytes: Buffer): string | undefined {
  const [id = '', lines] = bytes.toString('latin1', 0, lineLength).split(' ');
  return id && bytes.equals(contentOf(id, Number(lines) || 0)) ? id : undefined;
}

/** The same by the first line alone. */
export function idAt(path: string): string {
  const start = Buffer.alloc(lineLength);
  const file = openSync(path, 'r');
  readSync(file, start, 0, lineLength, 0);
  closeSync(file);
  return startOf(start);
}

export const startOf = (bytes: Buffer) => bytes.toString('latin1').split(' ')[0]!;
