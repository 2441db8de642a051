import { setTimeout as delay } from 'node:timers/promises';
import { hasCode, isFailedCondition } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { MultipartSourceChangedError, MultipartStoppedError } from '../../transfers/index.ts';
import { computeAdaptivePartSize } from './adaptivePartSize.ts';
import { discardUpload } from './discardUpload.ts';
import type { LargeUpload } from './largeUpload.ts';
import { entryOf, findPending, isResumable, rowOf } from './pendingUpload.ts';
import { type Sending, sendOnce, type UploadScope } from './sendOnce.ts';
import type { StepControl } from './step.ts';
import { createServerWait } from './waitForServer.ts';

const partsAtOnce = 4;
/** Milliseconds until an upload goes on whose sign-in or network had ended. */
const shortestWait = 1000;

/**
 * Sends a large file in parts. What was sent before a crash, a pause or a failure is not sent again, and after an end of the
 * network or of the keys it goes on by itself. Answers the ETag.
 */
export async function uploadInParts(
  scope: UploadScope,
  large: LargeUpload,
  control: StepControl,
): Promise<string | undefined> {
  const { relPath } = large.upload;
  const { signal } = control;
  const earlier = findPending(scope, relPath);
  if (earlier && !isResumable(scope, large, earlier)) {
    await discardUpload(scope, earlier, 'Multipart cannot be resumed safely');
  }
  const waitForServer = createServerWait(scope, signal);
  try {
    for (;;) {
      const sending = await send(scope, large, control, waitForServer);
      if (sending.kind === 'sent') {
        control.onProgress(large.upload.size);
        return sending.eTag;
      }
      if (sending.kind === 'refused') throw codedError('PreconditionFailed', 'There is another object now.');
      // Whether it can go on, the next try finds out.
      await Promise.allSettled([waitForServer(), delay(shortestWait, undefined, { signal })]);
      signal.throwIfAborted();
    }
  } catch (error) {
    const left = findPending(scope, relPath);
    if (left && isGivenUp(error)) await discardUpload(scope, left, 'Multipart cancellation cleanup pending');
    throw error;
  }
}

/** Whether nobody will go on with an upload that has failed so. */
function isGivenUp(error: unknown): boolean {
  if (error instanceof MultipartStoppedError) return error.mode === 'cancel';
  const isUseless = error instanceof MultipartSourceChangedError || hasCode(error, 'MultipartPartsError');
  return isUseless || isFailedCondition(error);
}

async function send(
  scope: UploadScope,
  large: LargeUpload,
  control: StepControl,
  waitForServer: () => Promise<void>,
): Promise<Sending> {
  const { services, store, profile } = scope;
  const { upload, condition, contentType, metadata, preserve, isPublic = false, isOnlyResumed } = large;
  const { relPath, absolutePath, size, md5 } = upload;
  const getLimit = () => services.transferJournal.effectiveBandwidthLimit(profile.bandwidthLimitBps);
  // Each part has a limit of its own: together they keep to that of the file.
  const queueSize = getLimit() ? 1 : partsAtOnce;
  const earlier = findPending(scope, relPath);
  const journal = {
    row: earlier && rowOf(earlier, absolutePath),
    keep: (row: Parameters<typeof entryOf>[2] | null) =>
      row
        ? store.pendingUploads.addPendingUpload(entryOf(scope, large, row))
        : store.pendingUploads.removePendingUpload(profile.id, relPath),
    getLimit: () => getLimit() / queueSize,
  };
  const options = {
    ...{ contentType, metadata, preserve, isOnlyResumed, queueSize },
    partSize: computeAdaptivePartSize(size),
    ifMatch: condition.IfMatch,
    ifNoneMatch: condition.IfNoneMatch,
    hasWebsiteHosting: isPublic,
    // A file that was only touched is the same.
    decidedOn: { size, md5 },
  };
  return await sendOnce(scope, { file: upload, options, waitForServer, journal }, control);
}
