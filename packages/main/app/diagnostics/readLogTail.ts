import { open } from 'node:fs/promises';

/** Stands for a line whose beginning was not read: a secret in it may have lost the name that gives it away. */
const PARTIAL_LINE = '… [partial line omitted]';

/** The last lines of a file, of which only the end is read. None when there is no file or it cannot be read. */
export async function readLogTail(
  path: string | undefined,
  mostLines = 200,
  mostBytes = 512 * 1024,
): Promise<string[]> {
  if (!path) return [];
  try {
    await using file = await open(path);
    const { size } = await file.stat();
    const length = Math.min(size, mostBytes);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, size - length);
    const lines = buffer.toString('utf8', 0, bytesRead).split(/\r?\n/);
    if (lines.at(-1) === '') lines.pop();
    if (size > mostBytes && lines.length > 0) lines[0] = PARTIAL_LINE;
    return lines.slice(-mostLines);
  } catch {
    return [];
  }
}
