import { setTimeout as delay } from 'node:timers/promises';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { largestWhole } from '../../transfers/index.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import { type Decision, detectConflict } from './detectConflict.ts';
import { discardUpload } from './discardUpload.ts';
import { findPending } from './pendingUpload.ts';
import { sendFile } from './sendFile.ts';
import { type InConflict, type RunScope, type StepControl, type Synced, untilStopped } from './step.ts';

/** Milliseconds until an upload begins anew after its sign-in has ended. The look before it waits for the next one. */
const signInWait = 1000;

/**
 * Brings a file to the bucket, unless its object was changed by somebody else or holds the same bytes. Fails with a
 * `FileChangedError` when the file itself is not what was planned any more.
 */
export async function uploadFile(
  scope: RunScope,
  upload: PlannedUpload,
  control: StepControl,
  /** The conflict in which the user has decided for this file. */
  approved?: SyncConflict,
): Promise<Synced | InConflict> {
  const { signal } = control;
  const { bucket } = scope;
  const isNew = !upload.cached && !approved;
  // The upload of such a file looks for a free place itself, for a fraction of the work.
  if (isNew && bucket.seemsFree && upload.size <= largestWhole) {
    const sending = await sendFile(scope, upload, undefined, control, { looksFirst: true });
    if (sending.kind === 'sent') return synced(sending.eTag, true);
    if (sending.kind === 'refused') bucket.seemsFree = false;
  }
  for (let isFirstLook = true; ; ) {
    const decision = await untilStopped(signal, look(scope, upload, signal, approved));
    if (decision.kind === 'conflict') return decision;
    if (decision.kind === 'identical') {
      // The program may have been ended right after it.
      const left = findPending(scope, upload.relPath);
      if (left) await discardUpload(scope, left, 'The bucket has the file');
      return synced(decision.found.ETag, false);
    }
    if (isNew) bucket.seemsFree = !decision.found;
    const sending = await sendFile(scope, upload, decision.found, control);
    if (sending.kind === 'sent') return synced(sending.eTag, true);
    if (sending.kind === 'paused') await delay(signInWait, undefined, { signal }).catch(() => {});
    else if (isFirstLook) isFirstLook = false;
    else throw codedError('PreconditionFailed', 'Somebody else keeps changing it in the bucket.');
  }
}

const synced = (eTag: string | undefined, isWritten: boolean): Synced => ({
  kind: 'synced',
  eTag,
  isWritten,
});

async function look(
  scope: RunScope,
  upload: PlannedUpload,
  signal: AbortSignal,
  approved: SyncConflict | undefined,
): Promise<Decision> {
  try {
    return await detectConflict(scope, upload, signal, approved);
  } catch (error) {
    const message = `Conflict safety check failed: ${messageOf(error)}`;
    throw Object.assign(codedError(extractAwsErrorCode(error), message), { cause: error });
  }
}
