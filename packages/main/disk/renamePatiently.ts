import { renameSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';

/** In milliseconds: on Windows a virus scanner or an indexer may hold either file for a moment, so a refusal is not final there. */
const patience = 2000;

/**
 * Gives a file another name, and takes the place of what has that name. Where others may write, `look` fails when the place is not as
 * it should be: between the look and the renaming nobody else has a turn in this program, and others hardly.
 */
export async function renamePatiently(from: string, to: string, look?: () => void): Promise<void> {
  for (const end = performance.now() + patience; ; await sleep(50)) {
    look?.();
    try {
      if (look) renameSync(from, to);
      else await rename(from, to);
      return;
    } catch (error) {
      if (process.platform !== 'win32' || performance.now() > end) throw error;
    }
  }
}
