/*
 * Carries a deletion from the bucket over to the local folder, after looking at both sides again.
 * An object that is back stops it, and so does a local file that differs from what was last
 * synced. If nothing of the same name and kind is there locally, the conflict is settled without
 * removing anything. Refusals are thrown as errors, and the deletion is noted only after the
 * removal has succeeded.
 */
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { findObject } from '../../s3/findObject.ts';
import { hashFileMD5 } from '../plan/hashFileMD5.ts';
import { inConflict } from '../steps/inConflict.ts';
import { LocalChangeError } from '../steps/receiveFile.ts';
import { removeLocalFile, removeLocalFolder } from '../steps/removeLocalFile.ts';
import { keyOf } from '../steps/step.ts';
import type { FolderAction } from './folderAction.ts';
import { inDoubt, localChange, remoteChange, wording } from './refusals.ts';

/** Deletes the local copy of an object that was deleted. One that was never sent as it is stays: nobody else has it. */
export async function acceptDeletion(action: FolderAction, conflict: SyncConflict): Promise<void> {
  const { scope } = action;
  const { relPath, localMd5 } = conflict;
  const isFolder = relPath.endsWith('/');
  const remote = await findObject(scope.client, scope.profile.bucketName, keyOf(scope, relPath));
  // A folder has no content that could differ, so one that is back leaves nothing to decide.
  if (remote && isFolder) return await action.settle(relPath);
  if (remote) {
    // Records the object that is there now, so that the next answer is about this one and no
    // longer about a deletion.
    scope.store.conflicts.recordConflict(inConflict(scope, { relPath, md5: localMd5 }, remote).conflict);
    throw new Error(remoteChange);
  }
  const place = await scope.places.find(relPath).catch((error) => {
    // A failed search must not pass for a missing file, which would settle the conflict below.
    throw inDoubt(error);
  });
  if (place.kind === 'refused') throw new Error(`${wording.unsafe}: ${place.reason}`);
  // A file whose name differs in case only is another one.
  if (place.kind !== (isFolder ? 'folder' : 'file')) return await action.settle(relPath);
  const content = place.kind === 'file' ? await readSynced(action, conflict, place.path) : undefined;
  // Hashing a large file takes time: a cancellation during it counts here, before anything is
  // removed.
  action.control.signal.throwIfAborted();
  try {
    if (place.kind === 'folder') await removeLocalFolder(scope, place);
    else await removeLocalFile(scope, relPath, place, content!);
  } catch (error) {
    if (error instanceof LocalChangeError) throw new Error(localChange);
    throw new Error(`Failed to delete local file: ${messageOf(error)}`);
  }
  await action.noteLocalDeletion(relPath);
}

/** Reads a file whose content is what was last synced. */
async function readSynced(
  { scope, control }: FolderAction,
  { profileId, relPath, localMd5 }: SyncConflict,
  path: string,
) {
  const content = await hashFileMD5(path, control.signal);
  if (localMd5 && content.md5 !== localMd5) throw new Error(localChange);
  // A file without an entry in the cache is refused as well, since `undefined` equals no hash.
  if (content.md5 !== scope.store.hashCaches.getHashEntry(profileId, relPath)?.md5) {
    throw new Error(
      'The local file has changes that were never synced, so it was not deleted. Keep the local version, or delete the file yourself.',
    );
  }
  return content;
}
