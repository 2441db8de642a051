import { readdir } from 'node:fs/promises';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { inLanes } from '../../inLanes.ts';
import type { RunRecord } from '../run/runRecord.ts';
import { remotelyDeleted } from '../steps/inConflict.ts';
import type { LocalPlaces } from '../steps/localPlaces.ts';
import type { HashCacheEntry } from '../store/hashCaches.ts';
import type { PullTally } from './pullTally.ts';

/** How many files are looked at side by side, and how many conflicts are written at a time. */
const portion = 1000;
const lanes = 16;

/**
 * Finds the files whose objects are gone, which the user has to decide about: nobody can tell why they are. What is gone on both
 * sides is forgotten.
 */
export async function noteRemoteDeletions(
  gone: readonly (readonly [string, HashCacheEntry])[],
  {
    profileId,
    places,
    record,
    tally,
  }: { profileId: string; places: LocalPlaces; record: RunRecord; tally: PullTally },
): Promise<void> {
  for (let start = 0; start < gone.length; start += portion) {
    const conflicts: SyncConflict[] = [];
    await inLanes(lanes, gone.slice(start, start + portion), async ([relPath, cached]) => {
      if (await isNeeded(places, relPath)) {
        conflicts.push({
          ...remotelyDeleted,
          profileId,
          relPath,
          localMd5: cached.md5,
          detectedAt: Date.now(),
        });
        return;
      }
      record.forget(relPath);
      tally.endConflict(relPath);
    });
    tally.addConflicts(conflicts);
    await nextTurn();
  }
}

/** Whether there is anything to decide: a folder that holds something needs no object of its own. */
async function isNeeded(places: LocalPlaces, relPath: string): Promise<boolean> {
  const place = await places.find(relPath);
  if (!relPath.endsWith('/')) return place.kind === 'file';
  return place.kind === 'folder' && (await readdir(place.path)).length === 0;
}
