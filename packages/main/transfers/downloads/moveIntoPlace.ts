import { rename } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { DestinationInUseError } from './errors.ts';

/**
 * Puts the finished file in the place of an old one, in one step. On Windows a virus scanner or an indexer may hold
 * either for a moment, so a refusal is not final there.
 */
export async function moveIntoPlace(partialPath: string, finalPath: string): Promise<void> {
  for (const end = performance.now() + 2000; ; ) {
    try {
      await rename(partialPath, finalPath);
      return;
    } catch (error) {
      if (process.platform !== 'win32' || performance.now() > end) {
        throw new DestinationInUseError(finalPath, partialPath, error);
      }
      await sleep(50);
    }
  }
}
