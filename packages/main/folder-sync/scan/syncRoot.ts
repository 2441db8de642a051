import { lstat, opendir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { hasCode } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';
import { SYNC_ROOT_MARKER } from '../../ownFiles.ts';
import { PathPatterns } from './pathPatterns.ts';

const markerText =
  'This folder is synced by Mirelo. This file lets the app tell the real folder apart from an empty, unmounted mount point. It is never uploaded.\n';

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

/** Marks a folder that has synced, once there is anything in it. It fails no run. */
export async function ensureSyncRootMarker(root: string): Promise<void> {
  try {
    if ((await hasMarker(root)) || !(await hasMeaningfulRootEntries(root))) return;
    await writeFile(join(root, SYNC_ROOT_MARKER), markerText, { flag: 'wx' });
  } catch (error) {
    if (hasCode(error, 'EEXIST')) return;
    console.warn(`[folderSyncEngine] Could not write sync-root marker in ${root}:`, messageOf(error));
  }
}

function hasMarker(root: string): Promise<boolean> {
  return lstat(join(root, SYNC_ROOT_MARKER)).then(
    () => true,
    () => false,
  );
}

/** Whether there is anything beside what no profile syncs. */
async function hasMeaningfulRootEntries(root: string): Promise<boolean> {
  const patterns = new PathPatterns({ excludePatterns: [] });
  for await (const { name } of await opendir(root))
    if (!patterns.matchesExclude(name.normalize())) return true;
  return false;
}
