/*
 * Decides whether an upload begun earlier can be gone on with. The saved state is first compared
 * with the options and the file; only when they agree is S3 asked, first for the parts and then,
 * if the upload is gone, for the finished object. The caller gets parts to add to, a completion,
 * or undefined, which means starting anew. When `restartOnSourceMismatch` is false, a useless
 * state ends in an error instead.
 */
import { withTransientRetry } from '../../async/transientRetry.ts';
import { isMissing } from '../../errors/awsErrors.ts';
import { abortMultipartUpload } from './abortMultipartUpload.ts';
import { type Completion, reconcilePossiblyCompletedUpload } from './completeUpload.ts';
import { MultipartPartsError, MultipartSourceChangedError } from './errors.ts';
import { listAllMultipartParts, type MultipartUploadAddress, type UploadedPart } from './listParts.ts';
import type { MultipartUploadOptions, MultipartUploadState } from './multipartOptions.ts';
import { validateExistingParts } from './partPlan.ts';
import { type MultipartSourceIdentity, sameIdentity } from './sourceIdentity.ts';

/** An earlier upload of the same bytes: either its parts are there, or already the object. */
type ExistingUpload = { state: MultipartUploadState } & (
  | { parts: Map<number, UploadedPart> }
  | { completion: Completion }
);

/** Finds what an earlier upload has left at S3. A state that is of no use any more is cleared. */
export async function findExistingUpload(
  options: MultipartUploadOptions,
  source: MultipartSourceIdentity,
): Promise<ExistingUpload | undefined> {
  const { client, controller, existingState: state, onOffline } = options;
  if (!state) return undefined;
  const address = { client, bucket: state.bucket, key: state.key, uploadId: state.uploadId };
  if (!fits(state, options, source)) {
    // The state goes last: if the abort throws, the upload's ID is still on record for another
    // attempt.
    await abortMultipartUpload(address);
    await options.clearState();
    if (options.restartOnSourceMismatch === false) throw new MultipartSourceChangedError();
    return undefined;
  }

  const { signal } = controller;
  const existing = await withTransientRetry(() => lookUp(address, state, signal), { signal, onOffline });
  if (existing) return existing;
  await options.clearState();
  if (options.restartOnSourceMismatch === false) {
    throw new MultipartPartsError('The server has nothing left of the earlier upload.');
  }
  return undefined;
}

async function lookUp(
  address: MultipartUploadAddress,
  state: MultipartUploadState,
  signal: AbortSignal,
): Promise<ExistingUpload | undefined> {
  try {
    const parts = await listAllMultipartParts(address, signal);
    return { state, parts: validateExistingParts(parts, state) };
  } catch (error) {
    // Other failures, among them parts that do not fit the plan, are thrown on, so the caller
    // never reaches `clearState` and the state survives.
    if (!isMissing(error)) throw error;
  }
  // S3 forgets an upload's ID once it is completed, so a missing upload may also mean that the
  // object is already there.
  const completion = await reconcilePossiblyCompletedUpload(address.client, state, signal);
  return completion && { state, completion };
}

function fits(
  state: MultipartUploadState,
  options: MultipartUploadOptions,
  source: MultipartSourceIdentity,
): boolean {
  // The part size counts because a part's number stands for its offset: part 3 begins at byte 20
  // with parts of 10 bytes, but at byte 40 with parts of 20.
  const fields = ['bucket', 'key', 'filePath', 'partSize'] as const;
  return fields.every((field) => state[field] === options[field]) && sameIdentity(state, source);
}
