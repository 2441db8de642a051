import { type FileHandle, open } from 'node:fs/promises';
import { defaultFreeBytes } from './freeBytes.ts';

/** In bytes. */
const leastSpace = 64 * 1024;

/** Whether a disk is so full that a file which was just saved there may lack its end. */
export async function isDiskFullAt(folder: string): Promise<boolean> {
  return ((await defaultFreeBytes(folder)) ?? leastSpace) < leastSpace;
}

/** In bytes: programs write in pieces of this size or a multiple, of which a full disk takes only whole ones. */
export const piece = 4096;

/**
 * Whether a file shows by itself that it lacks its end, as a full disk leaves it: a text that ends with a piece and in the middle
 * of a line, or an archive or Office document without its directory. Of other files nobody can tell.
 */
export async function lacksItsEnd(path: string, size: number): Promise<boolean> {
  if (size === 0) return false;
  await using file = await open(path);
  if ((await read(file, 0, 4)) === 'PK\x03\x04')
    return !(await readEnd(file, size, 2 ** 16 + 22)).includes('PK\x05\x06');
  if (size % piece !== 0) return false;
  const end = await readEnd(file, size, piece);
  // A text may be one long line.
  return !end.includes('\0') && /[\n\r]/.test(end) && !/[\n\r>\]}]$/.test(end);
}

const readEnd = (file: FileHandle, size: number, length: number) =>
  read(file, Math.max(0, size - length), length);

async function read(file: FileHandle, position: number, length: number): Promise<string> {
  const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(length), position });
  return buffer.toString('latin1', 0, bytesRead);
}
