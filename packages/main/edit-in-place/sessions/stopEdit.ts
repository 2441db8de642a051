import type { EditStopMode, StopEditReply } from '@corvane/bridge/edit-in-place/requests.ts';
import { type EditedObject, foreignSignIn } from './editedObject.ts';
import { saveEdit } from './saveEdit.ts';

const notUploaded = 'The save could not be uploaded.';
const refusal = {
  pending: 'This session has changes that are not on S3 yet. Upload them first or discard them.',
  conflict: 'Resolve the conflict first: choose Overwrite, Keep theirs or Save mine as a copy.',
};

type Refusal = Extract<StopEditReply, { success: false }>;

/**
 * Ends all that runs for an object, so that its local file can go. Answers why it goes on instead: without a mode nothing is
 * lost that is not in the bucket.
 */
export async function endWork(
  edit: EditedObject,
  mode: EditStopMode | undefined,
): Promise<Refusal | undefined> {
  if (mode === 'discard' || edit.record.status === 'downloading') {
    edit.end();
    await edit.settled();
    return undefined;
  }
  if (mode === 'upload-first') {
    const obstacle = await edit.enqueue(() => uploadFirst(edit));
    if (obstacle) return obstacle;
  }
  await edit.settled();
  // Somebody may have saved until this moment, also while nobody watched.
  if (!edit.isPending && (await edit.takeAway())) return undefined;
  if (!edit.isPending) edit.note({ pendingChange: true }, 'changed');
  return edit.refuse('PENDING_CHANGES', refusal.pending);
}

async function uploadFirst(edit: EditedObject): Promise<Refusal | undefined> {
  if (edit.record.conflict) return edit.refuse('CONFLICT', refusal.conflict);
  if (!(edit.isPending || (await edit.hasChanged()))) return undefined;
  if (!edit.owner) return edit.refuse('IDENTITY_MISMATCH', foreignSignIn(edit.record));
  await saveEdit(edit);
  const { status, lastError, pausedReason } = edit.record;
  if (status === 'conflict') {
    return edit.refuse(
      'CONFLICT',
      'The object changed on S3; your save was not uploaded. Resolve the conflict first.',
    );
  }
  if (!edit.isPending) return undefined;
  return edit.owner
    ? edit.refuse('UPLOAD_FAILED', lastError ?? notUploaded)
    : edit.refuse('IDENTITY_MISMATCH', pausedReason ?? notUploaded);
}
