import { lstatSync, rmdirSync, unlinkSync } from 'node:fs';
import { dirname } from 'node:path';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { hasCode } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';
import { findObject } from '../../objects/index.ts';
import { hashFileMD5 } from '../plan/hashFileMD5.ts';
import { looksUnchanged } from '../scan/hashEntries.ts';
import { inConflict } from '../steps/inConflict.ts';
import { keyOf } from '../steps/step.ts';
import type { FolderAction } from './folderAction.ts';
import { inDoubt, localChange, remoteChange, wording } from './refusals.ts';

/** Deletes the local copy of an object that was deleted. One that was never sent as it is stays: nobody else has it. */
export async function acceptDeletion(action: FolderAction, conflict: SyncConflict): Promise<void> {
  const { scope } = action;
  const { relPath, localMd5 } = conflict;
  const isFolder = relPath.endsWith('/');
  const remote = await findObject(scope.client, scope.profile.bucketName, keyOf(scope, relPath));
  if (remote && isFolder) return await action.settle(relPath);
  if (remote) {
    scope.store.conflicts.recordConflict(inConflict(scope, { relPath, md5: localMd5 }, remote).conflict);
    throw new Error(remoteChange);
  }
  const place = await scope.places.find(relPath).catch((error) => {
    throw inDoubt(error);
  });
  if (place.kind === 'refused') throw new Error(`${wording.unsafe}: ${place.reason}`);
  // A file whose name differs in case only is another one.
  if (place.kind !== (isFolder ? 'folder' : 'file')) return await action.settle(relPath);
  const assertSynced = place.kind === 'file' ? await readSynced(action, conflict, place.path) : () => {};
  await scope.root.assertSame();
  if (!(await scope.places.isContained(dirname(place.path)))) throw new Error(wording.unsafe);
  action.control.signal.throwIfAborted();
  try {
    // From here to the deletion nobody else has a turn in this program, and others hardly.
    assertSynced();
    if (place.kind === 'file') unlinkSync(place.path);
    else rmdirSync(place.path);
  } catch (error) {
    if (error instanceof ChangedError) throw error;
    if (!hasCode(error, 'ENOENT')) throw new Error(`Failed to delete local file: ${messageOf(error)}`);
  }
  await action.noteLocalDeletion(relPath, dirname(place.path));
}

class ChangedError extends Error {}

/** Answers a check that the file is still as it was when its content was found to be what was last synced. */
async function readSynced(
  { scope, control }: FolderAction,
  { profileId, relPath, localMd5 }: SyncConflict,
  path: string,
): Promise<() => void> {
  const content = await hashFileMD5(path, control.signal);
  if (localMd5 && content.md5 !== localMd5) throw new ChangedError(localChange);
  if (content.md5 !== scope.store.hashCaches.getHashEntry(profileId, relPath)?.md5) {
    throw new ChangedError(
      'The local file has changes that were never synced, so it was not deleted. Keep the local version, or delete the file yourself.',
    );
  }
  return () => {
    if (!looksUnchanged(lstatSync(path), content)) throw new ChangedError(localChange);
  };
}
