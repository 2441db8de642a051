import { readdir } from 'node:fs/promises';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { inLanes } from '../../async/inLanes.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { hashFileMD5 } from '../plan/hashFileMD5.ts';
import type { RunRecord } from '../run/runRecord.ts';
import { remotelyDeleted } from '../steps/inConflict.ts';
import type { LocalPlace } from '../steps/localPlaces.ts';
import type { PullScope } from '../steps/pullScope.ts';
import { removeLocalFile } from '../steps/removeLocalFile.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import { MovedObjects } from './movedObjects.ts';
import type { PullTally } from './pullTally.ts';

/** How many files are looked at side by side, and how many conflicts are written at a time. */
const portion = 1000;
const lanes = 16;

/**
 * Finds the files whose objects are gone, which the user has to decide about: nobody can tell why they are. But what is gone on
 * both sides is forgotten, and what another computer has only renamed goes from its old place here, too.
 */
export async function noteRemoteDeletions(
  scope: PullScope,
  gone: readonly string[],
  { record, tally, signal }: { record: RunRecord; tally: PullTally; signal: AbortSignal },
): Promise<void> {
  if (gone.length === 0) return;
  const { id: profileId } = scope.profile;
  const known = scope.store.hashCaches.getHashCache(profileId);
  const moved = new MovedObjects(scope, known);
  const leaveOldPlace = async (place: LocalPlace, relPath: string, cached: HashCacheEntry) => {
    if (place.kind !== 'file' || !(await moved.find(relPath, cached))) return false;
    const content = await hashFileMD5(place.path, signal);
    if (content.md5 !== cached.md5) return false;
    await removeLocalFile(scope, relPath, place, content);
    tally.addRemoval(relPath);
    return true;
  };
  for (let start = 0; start < gone.length; start += portion) {
    const conflicts: SyncConflict[] = [];
    await inLanes(lanes, gone.slice(start, start + portion), async (relPath) => {
      signal.throwIfAborted();
      const cached = known.get(relPath);
      if (!cached) return;
      const { md5: localMd5 } = cached;
      const place = await findNeeded(scope, relPath);
      const isOver =
        place === undefined ||
        (await leaveOldPlace(place, relPath, cached).catch((error) => {
          console.warn(`[folderSyncEngine] Pull: ${relPath} stays at its old place:`, messageOf(error));
          return false;
        }));
      if (isOver) {
        record.forget(relPath);
        tally.endConflict(relPath);
      } else conflicts.push({ ...remotelyDeleted, profileId, relPath, localMd5, detectedAt: Date.now() });
    });
    tally.addConflicts(conflicts);
    await nextTurn();
  }
}

/** What is still there and somebody may miss: a folder that holds something needs no object of its own. */
async function findNeeded({ places }: PullScope, relPath: string): Promise<LocalPlace | undefined> {
  const place = await places.find(relPath);
  if (!relPath.endsWith('/')) return place.kind === 'file' ? place : undefined;
  const isEmpty = place.kind === 'folder' && (await readdir(place.path)).length === 0;
  return isEmpty ? place : undefined;
}
