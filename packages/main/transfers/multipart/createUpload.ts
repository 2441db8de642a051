import { randomUUID } from 'node:crypto';
import { CreateMultipartUploadCommand } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { attemptsOf, httpStatusOf } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { repeatHeaders } from '../../s3/repeatHeaders.ts';
import { abortMultipartUpload } from './abortMultipartUpload.ts';
import { MultipartStatePersistenceError } from './errors.ts';
import type { MultipartUploadOptions, MultipartUploadState } from './multipartOptions.ts';
import { COMPLETION_TOKEN_METADATA, SOURCE_SHA_METADATA } from './objectMetadata.ts';
import type { MultipartSourceIdentity } from './sourceIdentity.ts';
import { findUnansweredUploads } from './unansweredUploads.ts';

/** Milliseconds. Mostly the server has named the upload by then, and one row less has to be written. */
const moment = 500;

interface NewUpload {
  source: MultipartSourceIdentity;
  /** The parts will come with their checksums. */
  withChecksums: boolean;
  /** In milliseconds. */
  longestStandstill: number;
}

/**
 * Begins a multipart upload, and lets the caller keep what is needed to go on with it. If that fails nothing stays
 * behind at S3.
 */
export async function createUpload(
  options: MultipartUploadOptions,
  { source, withChecksums, longestStandstill }: NewUpload,
): Promise<MultipartUploadState> {
  const { client, bucket, key, filePath, partSize, createParams, condition } = options;
  const completionToken = randomUUID();
  const command = new CreateMultipartUploadCommand({
    ...createParams,
    Bucket: bucket,
    Key: key,
    Metadata: {
      ...createParams?.Metadata,
      [COMPLETION_TOKEN_METADATA]: completionToken,
      [SOURCE_SHA_METADATA]: source.sha256,
    },
    ...(withChecksums && { ChecksumAlgorithm: 'CRC32' }),
  });
  command.middlewareStack.use(repeatHeaders());
  const { uploadId, hasOthers } = await requestUpload(options, command, longestStandstill);
  const state: MultipartUploadState = {
    uploadId,
    bucket,
    key,
    filePath,
    partSize,
    size: source.size,
    mtimeMs: source.mtimeMs,
    sha256: source.sha256,
    createdAt: new Date().toISOString(),
    ...(condition?.ifMatch && { expectedRemoteEtag: condition.ifMatch }),
    ...(condition?.ifNoneMatch === '*' && { expectedRemoteAbsent: true }),
    completionToken,
  };
  try {
    options.onState?.(state);
    // No part is sent before the state is stored: otherwise a crash could leave parts that nobody knows of.
    await options.persistState(state);
  } catch (error) {
    const cleanupError = await abortMultipartUpload({ client, bucket, key, uploadId }).then(
      () => undefined,
      (reason) => reason,
    );
    throw new MultipartStatePersistenceError(error, cleanupError);
  }
  if (hasOthers) await discardOthers(options, uploadId);
  return state;
}

/**
 * Asks the server to begin. Answers what it calls the upload, and whether it may have begun others without an answer. That it
 * may have begun is noted down when the answer takes longer than a moment, or does not come.
 */
async function requestUpload(
  { client, controller: { signal }, onOffline, persistBeginning, clearState }: MultipartUploadOptions,
  command: CreateMultipartUploadCommand,
  longestStandstill: number,
): Promise<{ uploadId: string; hasOthers: boolean }> {
  /** How often the server was asked to begin. */
  let beginnings = 0;
  const send = async () => {
    const late = AbortSignal.timeout(longestStandstill);
    try {
      const reply = await client.send(command, { abortSignal: AbortSignal.any([signal, late]) });
      beginnings += attemptsOf(reply);
      return reply;
    } catch (error) {
      beginnings += attemptsOf(error);
      if (signal.aborted || !late.aborted) throw error;
      const message = `S3 did not begin the upload within ${longestStandstill / 1000} seconds`;
      throw Object.assign(new Error(message), { code: 'ETIMEDOUT' });
    }
  };
  let noted: Promise<void> | undefined;
  const note = () => {
    // Who cannot keep this cannot keep the state either.
    noted ??= persistBeginning().catch(() => {});
    return noted;
  };
  const timer = setTimeout(note, moment);
  try {
    const { UploadId: uploadId } = await withTransientRetry(send, { signal, onOffline });
    await noted;
    if (!uploadId) throw new Error('S3 did not return an UploadId');
    return { uploadId, hasOthers: beginnings > 1 };
  } catch (error) {
    const status = httpStatusOf(error) ?? 0;
    const isRefused = beginnings === 1 && status >= 300 && status < 500;
    if (!isRefused) await note();
    else if (noted) await noted.then(() => clearState()).catch(() => {});
    throw error;
  } finally {
    clearTimeout(timer);
  }
}

/** Throws away what the server has begun without an answer. It has no parts, so the upload goes on when that fails. */
async function discardOthers(
  { client, bucket, key, controller }: MultipartUploadOptions,
  ownId: string,
): Promise<void> {
  try {
    for (const uploadId of await findUnansweredUploads({ client, bucket, key }, controller.signal)) {
      if (uploadId !== ownId) await abortMultipartUpload({ client, bucket, key, uploadId });
    }
  } catch (error) {
    console.warn(`[multipart] An upload of ${key} may have begun twice:`, messageOf(error));
  }
}
