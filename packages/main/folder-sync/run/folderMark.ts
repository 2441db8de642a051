import { randomBytes } from 'node:crypto';
import { stat } from 'node:fs/promises';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { findMarker, hidesChanges, RootMarker, readMark, timeStep } from '../scan/rootMarker.ts';
import { createSyncRootMarker, ensureSyncRootMarker, isMarkedFolder } from '../scan/syncRoot.ts';
import type { KnownMark } from '../store/folderMarks.ts';
import type { SyncStore } from '../store/syncStore.ts';

type Store = Pick<SyncStore, 'folderMarks'>;
type Place = Pick<FolderSyncProfile, 'id' | 'localPath'>;

/**
 * Gives a profile's folder a new mark. To be called in its turn, before files are noted as in step: a drive that is set back to a
 * moment before then has an older mark, and what it lacks does not count as deleted. Where nothing can be written, all stays.
 */
export async function renewMark({ folderMarks }: Store, { id, localPath }: Place): Promise<void> {
  const known = folderMarks.get(id);
  if (known.last === null) await createSyncRootMarker(localPath).catch(() => {});
  await using marker = await RootMarker.open(localPath, id);
  // Another folder, or an earlier state of this one, must not pass for the known one.
  if (marker && (known.last === null || isKnown(marker.mark, known))) await change(folderMarks, id, marker);
}

/** Makes the folder that a whole run has gone through the known one. One that was set back meanwhile stays another one. */
export async function confirmFolder({ folderMarks }: Store, { id, localPath }: Place): Promise<void> {
  await ensureSyncRootMarker(localPath);
  await folderMarks.inTurn(id, async () => {
    const isUnknown = folderMarks.get(id).last === null || folderMarks.isDistrusted(id);
    await using marker = await RootMarker.open(localPath, id);
    if (marker && (isUnknown || !marker.mark)) await change(folderMarks, id, marker);
    else if (isUnknown) folderMarks.forget(id);
  });
}

/**
 * Whether a folder is the one that the profile has synced, as it was then or later. Answers nothing when only its files can tell:
 * cleaning tools delete markers, and copies have them, too.
 */
export async function isKnownFolder(
  store: Store,
  profile: Pick<FolderSyncProfile, 'id' | 'localPath' | 'folderMark'>,
): Promise<boolean | undefined> {
  const { id, localPath, folderMark } = profile;
  const marker = await findMarker(localPath);
  // An empty marker is the user's word that it is the same folder.
  if (marker?.size === 0) return true;
  if (store.folderMarks.isDistrusted(id) || (await isSetBack(store, profile))) return false;
  const hasMark = store.folderMarks.get(id).last !== null;
  if (hasMark && marker && (await readMark(localPath, id)) === '') {
    // Unless somebody has made the marker anew, the folder is as it was before the profile's first run.
    if (!folderMark || marker.birthtimeMs <= folderMark.changedAt) return false;
  } else if (hasMark && marker && hidesChanges(marker)) {
    // There a copy looks the same, and the files' numbers may be others each time.
    return true;
  }
  if (!folderMark || (await isMarkedFolder(localPath, folderMark))) return true;
  if (marker || !hasMark || folderMark.changedAt % timeStep === 0) return undefined;
  // To delete the marker would have changed the folder. Drives whose times have no fractions do not note that.
  const folder = await stat(localPath).catch(() => undefined);
  return folder && folder.ctimeMs < folderMark.changedAt ? false : undefined;
}

/** Fails when a folder was set back since it was found to be the known one: all that it lacks now would seem deleted. */
export async function assertNotSetBack(store: Store, profile: FolderSyncProfile): Promise<void> {
  if (store.folderMarks.isDistrusted(profile.id) || (await isKnownFolder(store, profile)) !== false) return;
  throw new Error(
    `The sync folder "${profile.localPath}" was set back to an earlier state while it was synced, so nothing more was changed. Sync again to compare it with the bucket.`,
  );
}

/** Whether a folder has a mark of the profile, but not the last one. */
function isSetBack({ folderMarks }: Store, { id, localPath }: Place): Promise<boolean> {
  return folderMarks.inTurn(id, async () => {
    const mark = await readMark(localPath, id);
    const known = folderMarks.get(id);
    return mark ? known.last !== null && !isKnown(mark, known) : false;
  });
}

async function change(
  folderMarks: SyncStore['folderMarks'],
  profileId: string,
  marker: RootMarker,
): Promise<void> {
  const next = randomBytes(16).toString('hex');
  folderMarks.announce(profileId, { last: marker.mark || null, next });
  try {
    await marker.write(next);
  } catch (error) {
    console.warn('[folderSyncEngine] Could not renew the mark of a folder:', messageOf(error));
    return;
  }
  folderMarks.confirm(profileId);
}

/** After a power cut, a mark can be made of parts of two. */
function isKnown(mark: string, { last, next }: KnownMark): boolean {
  return mark !== '' && [...mark].every((digit, index) => digit === last?.[index] || digit === next?.[index]);
}
