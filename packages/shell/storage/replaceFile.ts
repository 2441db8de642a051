import { randomBytes } from 'node:crypto';
import { closeSync, fsyncSync, openSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';

/**
 * Writes a file that only its owner can read, in one step: whatever goes wrong on the way, the old content or
 * the new one is there, whole. Nothing may be at `temporary`, where the new one is written at first.
 */
export function replaceFile(
  path: string,
  content: string,
  temporary = `${path}.${randomBytes(6).toString('hex')}.tmp`,
): void {
  try {
    writeFileSync(temporary, content, { flag: 'wx', mode: 0o600, flush: true });
    renameFile(temporary, path);
  } catch (error) {
    rmSync(temporary, { force: true });
    throw error;
  }
}

/**
 * Puts a file in the place of another. On Windows a virus scanner or an indexer may hold that one for a moment, so a
 * refusal is not final.
 */
export function renameFile(from: string, to: string): void {
  for (const end = Date.now() + 1000; ; ) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (process.platform !== 'win32' || Date.now() > end) throw error;
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 20);
    }
  }
}

/** Makes a rename in this folder last. Not every system can do that, nor needs it. */
export async function flushFolder(path: string): Promise<void> {
  try {
    await using folder = await open(path, 'r');
    await folder.sync();
  } catch {
    // The rename is done all the same.
  }
}

/** Does as `flushFolder` before the call returns. */
export function flushFolderNow(path: string): void {
  try {
    const folder = openSync(path, 'r');
    try {
      fsyncSync(folder);
    } finally {
      closeSync(folder);
    }
  } catch {
    // As above.
  }
}
