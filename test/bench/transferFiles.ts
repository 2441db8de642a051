import { randomFillSync } from 'node:crypto';
import {
  closeSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  rmSync,
  statfsSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** What is to be moved, in a temporary folder with room for more. */
export interface TransferFiles extends Disposable {
  folder: string;
  big: string;
  small: string;
}

/** Makes one big file and a folder of small ones of 16 KiB, in memory where the system has such a folder. */
export function makeTransferFiles(bigSize: number, smallCount: number): TransferFiles {
  const needed = 3 * bigSize;
  const place = ['/dev/shm', tmpdir()].find((path) => freeSpace(path) > needed);
  if (!place) throw new Error(`This needs ${needed / 1024 ** 3} GiB of free space in ${tmpdir()}.`);
  const folder = mkdtempSync(join(place, 'corvane-bench-'));
  const files = {
    folder,
    big: join(folder, 'big.bin'),
    small: join(folder, 'small'),
    [Symbol.dispose]: () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }),
  };
  try {
    const bytes = randomFillSync(Buffer.allocUnsafe(64 * 1024 ** 2));
    const big = openSync(files.big, 'w');
    for (let left = bigSize; left > 0; left -= bytes.length) writeSync(big, bytes.subarray(0, left));
    closeSync(big);
    mkdirSync(files.small);
    for (let index = 0; index < smallCount; index += 1) {
      const from = index * 16 * 1024;
      writeFileSync(join(files.small, `${index}.bin`), bytes.subarray(from, from + 16 * 1024));
    }
    return files;
  } catch (error) {
    files[Symbol.dispose]();
    throw error;
  }
}

function freeSpace(path: string): number {
  try {
    const { bavail, bsize } = statfsSync(path);
    return bavail * bsize;
  } catch {
    return 0; // there is no such folder on this system
  }
}
