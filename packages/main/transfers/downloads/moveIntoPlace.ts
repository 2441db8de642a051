import { rename } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { DestinationInUseError } from './errors.ts';

/** Puts the finished file in the place of an old one, in one step. */
export async function moveIntoPlace(partialPath: string, finalPath: string): Promise<void> {
  try {
    await renamePatiently(partialPath, finalPath);
  } catch (error) {
    throw new DestinationInUseError(finalPath, partialPath, error);
  }
}

/**
 * On Windows a virus scanner or an indexer may hold either file for a moment, so a refusal is not final there. The
 * program goes on meanwhile.
 */
export async function renamePatiently(from: string, to: string): Promise<void> {
  for (const end = performance.now() + 2000; ; ) {
    try {
      await rename(from, to);
      return;
    } catch (error) {
      if (process.platform !== 'win32' || performance.now() > end) throw error;
      await sleep(50);
    }
  }
}
