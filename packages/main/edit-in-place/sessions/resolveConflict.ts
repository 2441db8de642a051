/*
 * Carries out the user's choice about a conflict. Overwriting and saving a copy clear the conflict
 * and go through `saveEdit`, which returns nothing, so `outcomeOf` reads the result from the
 * record. Keeping the other version downloads it beside the local file, then renames it into
 * place. Each way is tied to what the user has seen: a newer conflict, another version in the
 * bucket or a newer local save stops it instead of being overruled.
 */
import { lstatSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import type { EditConflictChoice, EditReply } from '@corvane/bridge/edit-in-place/requests.ts';
import { holdClient } from '../../connections/index.ts';
import { renamePatiently } from '../../disk/renamePatiently.ts';
import { isMissing } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { bareETag } from '../../s3/eTags.ts';
import { headObject, type ObjectHead } from '../../s3/findObject.ts';
import { activeProfile } from '../../workbench/index.ts';
import { type EditedObject, foreignSignIn, sessionOf } from './editedObject.ts';
import type { EditRecord } from './editRecords.ts';
import { fetchObject } from './fetchObject.ts';
import { readContent } from './fileContent.ts';
import { type FileLook, isSameLook } from './fileWatch.ts';
import { collisionSafePath, copyKeyFor, splitName } from './localNames.ts';
import { saveEdit, statusAfterSave } from './saveEdit.ts';

/** What the user had before them when they decided about a conflict. */
interface SeenConflict {
  /**
   * Compared by identity, so it must be the very object from the record, not a copy of it.
   */
  conflict: EditRecord['conflict'];
  local: FileLook | undefined;
}

/** Does what the user has decided about an object that somebody else has changed, when all that runs for it has ended. */
export async function resolveConflict(
  edit: EditedObject,
  choice: EditConflictChoice,
  seen: SeenConflict,
): Promise<EditReply> {
  const { conflict, status } = edit.record;
  if (status !== 'conflict' || !conflict) {
    return edit.refuse('NO_CONFLICT', 'This edit session has no unresolved conflict.');
  }
  // Another conflict has replaced the one the user decided about. The status is still 'conflict',
  // so this answers CONFLICT and changes nothing.
  if (conflict !== seen.conflict) return outcomeOf(edit);
  const { workbench } = edit.services;
  // Only the choices that write to the bucket need this permission. It is checked before the
  // record changes, so a refusal leaves the conflict open.
  if (choice !== 'keep-theirs') {
    const operation = 'editInPlace:resolveConflict';
    const guard = workbench.profiles.check(activeProfile(workbench), operation, edit.address);
    if (!guard.allowed) return edit.refuse(guard.code, guard.error);
  }
  if (!edit.owner) return edit.refuse('IDENTITY_MISMATCH', foreignSignIn(edit.record));
  if (choice === 'keep-theirs') return await keepTheirs(edit, seen.local);

  // Cleared before the save, so that a conflict found in the record afterwards is a new one.
  edit.note({ status: 'watching', conflict: undefined }, 'changed');
  if (choice === 'overwrite') {
    // Replaces just the version the user was told about. If the object has changed again,
    // `saveEdit` enters a new conflict; null means it was gone and must still be gone.
    await saveEdit(edit, { action: 'overwrite', replaces: conflict.remoteEtag });
  } else {
    const key = copyKeyFor(edit.record.key, new Date());
    // The session moves to the new key for good, so later saves go to the copy as well.
    // `expectAbsent` makes an object that already has this key a conflict instead of overwriting
    // it.
    edit.note({ key, etag: '', versionId: undefined, expectAbsent: true }, 'changed');
    await saveEdit(edit, { action: 'save-copy' });
  }
  return outcomeOf(edit);
}

/** Answers how a save has ended that the user waits for. */
export function outcomeOf(edit: EditedObject): EditReply {
  const { status, lastError, pausedReason } = edit.record;
  if (status === 'error') return edit.refuse('UPLOAD_FAILED', lastError ?? 'The save could not be uploaded.');
  if (status === 'conflict') {
    return edit.refuse('CONFLICT', 'The object changed on S3 again; nothing was overwritten.');
  }
  // A session can also be paused after a save that arrived, see `statusAfterSave`. Only a change
  // that is still pending makes it a failure.
  if (status === 'paused' && edit.isPending) return edit.refuse('PAUSED', pausedReason ?? '');
  return { success: true, session: sessionOf(edit.record) };
}

/** Puts the object in the place of the local file that the user gives up. */
async function keepTheirs(edit: EditedObject, givenUp: FileLook | undefined): Promise<EditReply> {
  const { localPath, fileName, bucket, key } = edit.record;
  const [stem, extension] = splitName(fileName);
  // For report.txt this is "report (S3 version).txt", or "report (S3 version) (1).txt" where that
  // is taken. It lies in the same folder, so that a rename can put it in place.
  const beside = collisionSafePath(dirname(localPath), `${stem} (S3 version)${extension}`);
  const client = holdClient(edit.services);
  const fail = (reason: string) =>
    edit.refuse('DOWNLOAD_FAILED', `Couldn't fetch the remote version: ${reason}`);
  let head: ObjectHead;
  let isUnpacked: boolean;
  try {
    // Asked anew, as the object may have changed since the conflict was noted. The ETag and
    // version recorded below come from this head.
    head = await headObject(client(), bucket, key);
    isUnpacked = await fetchObject(edit, head, beside);
  } catch (error) {
    return fail(isMissing(error) ? 'the object was deleted.' : messageOf(error));
  }
  // From here on, a program may save at any moment.
  const synced = await readContent(beside);
  // One error object, which the catch below recognizes by identity among failures of the rename.
  const savedAgain = new Error('the local file was saved again meanwhile.');
  try {
    await renamePatiently(beside, localPath, () => {
      // Protects a save made during the download. A local file that is gone gives undefined here
      // instead of throwing, and is compared like the rest.
      if (!isSameLook(lstatSync(localPath, { throwIfNoEntry: false }), givenUp)) throw savedAgain;
    });
  } catch (error) {
    if (error === savedAgain) {
      await rm(beside, { force: true });
      return fail(savedAgain.message);
    }
    // The download stays here, since the user is told its path. The record is untouched, so the
    // conflict can be decided again.
    console.warn(`[editInPlace] ${localPath} could not be replaced:`, messageOf(error));
    const text = `Couldn't replace ${fileName} because another app has it open. S3's version was saved next to it as ${basename(beside)} (${beside}). Close the file in the other app, then choose Keep theirs again.`;
    return edit.refuse('FILE_LOCKED', text);
  }
  // Noted only once the file is in place. Dropping `inFlight` keeps a later save from adopting an
  // upload that was given up, and `synced` is the content read before the rename, so a save after
  // it still counts as a change.
  edit.note(
    {
      ...{
        status: statusAfterSave(edit),
        etag: bareETag(head.ETag),
        versionId: head.VersionId,
        size: head.ContentLength ?? synced.size,
      },
      ...{ synced, isUnpacked, conflict: undefined, inFlight: undefined, expectAbsent: undefined },
      ...{ pendingChange: false, lastError: undefined },
    },
    'resolved',
    'Replaced your local copy with the version on S3.',
  );
  return { success: true, session: sessionOf(edit.record) };
}
