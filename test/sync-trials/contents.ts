import { closeSync, fstatSync, openSync, readSync } from 'node:fs';

const lineLength = 32;

/** The content of a file that nobody else writes: so many times the same line. What is cut, mixed or empty is no such content. */
export function contentOf(id: string, lines = 1): Buffer {
  const line = `${id} ${lines} `.padEnd(lineLength - 1, '.');
  return Buffer.alloc(lineLength * lines, `${line}\n`);
}

/** Whose content this is; nothing when it is not whole. */
export function idOf(bytes: Buffer): string | undefined {
  const { id, lines } = readLine(bytes);
  return id && bytes.equals(contentOf(id, lines)) ? id : undefined;
}

/** Whose content a file has, told by its first line and its length alone. */
export function idAt(path: string): string | undefined {
  const start = Buffer.alloc(lineLength);
  const file = openSync(path, 'r');
  readSync(file, start, 0, lineLength, 0);
  const { size } = fstatSync(file);
  closeSync(file);
  const { id, lines } = readLine(start);
  return size > 0 && size === lines * lineLength ? id : undefined;
}

/** Whose content begins so. */
export const startOf = (bytes: Buffer) => readLine(bytes).id;

function readLine(bytes: Buffer) {
  const [id = '', lines] = bytes.toString('latin1', 0, lineLength).split(' ');
  return { id, lines: Number(lines) || 0 };
}
