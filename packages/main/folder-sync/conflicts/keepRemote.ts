import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { hasCode, isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { contentMd5 } from '../../s3/copying/contentChecks.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { hashEntryOf } from '../scan/hashEntries.ts';
import { inConflict, isReviewed, remotelyDeleted } from '../steps/inConflict.ts';
import { keyOf } from '../steps/step.ts';
import { acceptDeletion } from './acceptDeletion.ts';
import type { FolderAction } from './folderAction.ts';
import { type LocalFile, readLocalFile } from './localFile.ts';
import { localChange, remoteChange, wording } from './refusals.ts';

/** Both sides of a conflict, as the user has seen them. */
export interface Sides {
  local: LocalFile;
  remote: ObjectHead & { ETag: string };
}

/** Puts the object in the place of the local file; or deletes that, where the object was deleted. */
export async function keepRemote(action: FolderAction, conflict: SyncConflict): Promise<void> {
  if (conflict.kind === 'remote-deleted') return await acceptDeletion(action, conflict);
  const sides = await reviewSides(action, conflict);
  if (sides) await receiveRemote(action, conflict.relPath, sides);
}

/**
 * Looks at both sides. Fails when one is not as the user knows it, and notes how they are by now. Answers nothing when they
 * have come to be the same: then there is no conflict any more.
 */
export async function reviewSides(
  action: FolderAction,
  conflict: SyncConflict,
  { isLocalKept = false } = {},
): Promise<Sides | undefined> {
  const { scope, control } = action;
  const { relPath, localMd5 } = conflict;
  const local = await readLocalFile(scope, relPath, wording, control.signal);
  const remote = await findObject(scope.client, scope.profile.bucketName, keyOf(scope, relPath));
  const md5 = local.found?.md5 ?? '';
  const renew = (changes: SyncConflict, reason: string) => {
    scope.store.conflicts.recordConflict({ ...changes, detectedAt: Date.now() });
    return new Error(reason);
  };
  if (!remote) throw renew({ ...conflict, ...remotelyDeleted, localMd5: md5 }, remoteChange);
  const { ETag } = remote;
  if (!ETag) throw new Error('S3 did not return an object revision; the local file was left unchanged');
  if (local.found && contentMd5(remote) === md5) {
    await action.settle(relPath, hashEntryOf(local.found, ETag));
    return undefined;
  }
  const current = inConflict(scope, { relPath, md5 }, remote).conflict;
  if (!isReviewed(remote, conflict)) throw renew(current, remoteChange);
  // Not even a file that was not there, or could not be read, may go: nobody has agreed to lose it.
  if (!isLocalKept && md5 && md5 !== localMd5) throw renew(current, localChange);
  if (isObjectArchived(remote))
    throw new Error('The S3 version is in an archive. Restore it there first, then try again.');
  return { local, remote: { ...remote, ETag } };
}

export async function receiveRemote(
  action: FolderAction,
  relPath: string,
  { local, remote }: Sides,
): Promise<void> {
  const { ETag: eTag, ContentLength: size = 0, LastModified: lastModified } = remote;
  const { profile } = action.scope;
  const wanted = { key: keyOf(action.scope, relPath), eTag, size, lastModified };
  const restoresNotes = profile.preserveFileMetadata === true;
  try {
    const reception = { relPath, wanted, path: local.path, replaced: local.found, restoresNotes };
    await action.receive(reception, () => eTag);
  } catch (error) {
    const hasChanged = hasCode(error, 'SourceChanged') || isPreconditionFailedError(error);
    throw hasChanged ? new Error(remoteChange, { cause: error }) : error;
  }
}
