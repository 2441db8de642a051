import { parentPort, workerData } from 'node:worker_threads';
import { readHashCache, readOlderPaths } from '../store/hashCaches.ts';
import { compareWithKnown } from './compareWithKnown.ts';
import { walkFolder } from './folderWalk.ts';
import { PathPatterns } from './pathPatterns.ts';
import { knowsChangeTimes } from './rootMarker.ts';
import type { FolderScan, ScanOrder, ScanQuestion } from './scanFolder.ts';

// Looks through a folder, and hands over what it has found one portion at a time, whenever it is asked for the next. Where links
// lead it finds out only when it is asked.

/** In milliseconds: so often a file is read whose changes may not show. */
const day = 24 * 3_600_000;

/** How many rows are taken in at a time, which takes a few milliseconds. */
const portionSize = 1000;

const { profile, databasePath, knownDrives }: ScanOrder = workerData;
const walk = walkFolder(profile, knownDrives);
const known = readHashCache(databasePath, profile.id);
const doubtful = knowsChangeTimes(profile.localPath, profile.id)
  ? new Set<string>()
  : readOlderPaths(databasePath, profile.id, Date.now() - day);
const scan = compareWithKnown(profile.localPath, walk, known, {
  patterns: new PathPatterns(profile),
  doubtful,
});
const portions = portionsOf(scan);
const answer = (question: ScanQuestion) =>
  parentPort!.postMessage(question === 'next' ? portions.next().value : walk.findLinkedFolders());
parentPort!.on('message', answer);
answer('next');

/** At the end comes nothing. */
function* portionsOf({
  changed,
  missing,
  newEmptyFolders,
  ...rest
}: FolderScan): Generator<Partial<FolderScan>> {
  const lists = { changed, missing, newEmptyFolders };
  yield { ...rest, changed: [], missing: [], newEmptyFolders: [] };
  for (const [name, list] of Object.entries(lists))
    for (let start = 0; start < list.length; start += portionSize)
      yield { [name]: list.slice(start, start + portionSize) };
}
