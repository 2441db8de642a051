import type { Stats } from 'node:fs';
import { opendir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FolderMark } from '@corvane/bridge/folder-sync/profile.ts';
import { SYNC_ROOT_MARKER } from '../../disk/ownFiles.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { PathPatterns } from './pathPatterns.ts';
import { findMarker, markerText, timeStep } from './rootMarker.ts';

/**
 * Says why nothing may be planned for a folder: it has synced before, and now looks like the empty place of a drive that is not
 * mounted. Whether it can be read at all is for others to find out.
 */
export async function syncRootIdentityError(root: string, hasHistory: boolean): Promise<string | undefined> {
  if (!hasHistory || (await hasMarker(root))) return undefined;
  const isEmpty = await hasMeaningfulRootEntries(root).then(
    (hasSome) => !hasSome,
    () => false,
  );
  if (!isEmpty) return undefined;
  return `The sync folder "${root}" is empty and has no ${SYNC_ROOT_MARKER} marker, but this profile has synced files before. The drive or network share may not be mounted, so nothing was uploaded, deleted or downloaded. Mount the folder and try again. If you emptied it on purpose, create an empty file named ${SYNC_ROOT_MARKER} in it to confirm.`;
}

/** Marks a folder that has synced, once there is anything in it. It never fails. */
export async function ensureSyncRootMarker(root: string): Promise<void> {
  await createSyncRootMarker(root).catch((error) =>
    console.warn(`[folderSyncEngine] Could not write sync-root marker in ${root}:`, messageOf(error)),
  );
}

/** Marks a folder that has synced, once there is anything in it. Fails where nothing can be written. */
export async function createSyncRootMarker(root: string): Promise<void> {
  if (!(await hasMarker(root)) && (await hasMeaningfulRootEntries(root)))
    await writeFile(join(root, SYNC_ROOT_MARKER), markerText, { flag: 'wx' });
}

/** What tells a folder's marker from others, if it has one. */
export async function findFolderMark(root: string): Promise<FolderMark | undefined> {
  const marker = await findMarker(root);
  return marker && markOf(marker);
}

/**
 * Whether a folder still has the marker that it had, and not a copy of it from a backup. An empty one is the user's word that
 * it is the same folder.
 */
export async function isMarkedFolder(root: string, mark: FolderMark): Promise<boolean> {
  const marker = await findMarker(root);
  if (!marker || marker.size === 0) return marker !== undefined;
  const { file, changedAt } = markOf(marker);
  // Some drives number their files anew each time, and who may read a file can change.
  return file === mark.file || Math.abs(changedAt - mark.changedAt) < timeStep;
}

const markOf = ({ ino, birthtimeMs, ctimeMs }: Stats): FolderMark => ({
  file: `${ino}:${birthtimeMs}`,
  changedAt: ctimeMs,
});

async function hasMarker(root: string): Promise<boolean> {
  return (await findMarker(root)) !== undefined;
}

/** Whether there is anything beside what no profile syncs. */
async function hasMeaningfulRootEntries(root: string): Promise<boolean> {
  const patterns = new PathPatterns({ excludePatterns: [] });
  for await (const { name } of await opendir(root))
    if (!patterns.matchesExclude(name.normalize())) return true;
  return false;
}
