import { setTimeout as delay } from 'node:timers/promises';
import {
  type CompletedPart,
  CompleteMultipartUploadCommand,
  HeadObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { attemptsOf, httpStatusOf, isMissing } from '../../awsErrors.ts';
import type { MultipartUploadOutcome, MultipartUploadState } from './multipartOptions.ts';
import { COMPLETION_TOKEN_METADATA, SOURCE_SHA_METADATA } from './objectMetadata.ts';
import type { MultipartTransferController } from './transferController.ts';

export type Completion = MultipartUploadOutcome['output'];

export interface UploadToComplete {
  client: S3Client;
  controller: MultipartTransferController;
  state: MultipartUploadState;
  parts: CompletedPart[];
  /** Milliseconds without an answer after which the object is looked for, again and again. */
  patience: number;
}

/** Servers may need many minutes to join the parts, and not all say meanwhile that they are at it. */
const longestJoining = 10 * 60_000;

/**
 * Makes the object from its parts, if it still has the state that was expected when the upload began. An answer that
 * got lost is no failure: the object itself tells whether it is there.
 */
export async function completeUpload(upload: UploadToComplete): Promise<Completion> {
  const { client, controller, state } = upload;
  const settled = new AbortController();
  const signal = AbortSignal.any([controller.signal, settled.signal]);
  try {
    return await Promise.race([requestCompletion(upload, signal), lookForObject(upload, signal)]);
  } catch (error) {
    // Refused at the first try, it cannot have worked before.
    if (isRefusal(error) && attemptsOf(error) === 1) throw error;
    // A stop ends the request, but perhaps too late.
    const until = controller.requestedStop ? AbortSignal.timeout(5000) : controller.signal;
    return await writtenAllTheSame(error, reconcilePossiblyCompletedUpload(client, state, until));
  } finally {
    settled.abort();
  }
}

async function requestCompletion(
  { client, state, parts }: UploadToComplete,
  abortSignal: AbortSignal,
): Promise<Completion> {
  const command = new CompleteMultipartUploadCommand({
    Bucket: state.bucket,
    Key: state.key,
    UploadId: state.uploadId,
    MultipartUpload: { Parts: parts },
    MpuObjectSize: state.size,
    ...(state.expectedRemoteEtag && { IfMatch: state.expectedRemoteEtag }),
    ...(state.expectedRemoteAbsent && { IfNoneMatch: '*' }),
  });
  return await client.send(command, { abortSignal });
}

/** An answer may also never come, on a connection that seems to live. */
async function lookForObject(
  { client, state, patience }: UploadToComplete,
  signal: AbortSignal,
): Promise<Completion> {
  for (let waited = 0; waited < longestJoining; waited += patience) {
    await delay(patience, undefined, { signal });
    const completed = await reconcilePossiblyCompletedUpload(client, state, signal).catch(() => undefined);
    if (completed) return completed;
  }
  const error = new Error(`S3 did not complete the upload within ${longestJoining / 60_000} minutes`);
  throw Object.assign(error, { code: 'ETIMEDOUT' });
}

/**
 * Looks whether the object is the one that an upload should have made. When that cannot be told it throws, since
 * starting anew might overwrite the object.
 */
export async function reconcilePossiblyCompletedUpload(
  client: S3Client,
  state: Pick<MultipartUploadState, 'bucket' | 'key' | 'size' | 'sha256' | 'completionToken'>,
  signal: AbortSignal,
): Promise<Completion | undefined> {
  if (!state.completionToken) return undefined;
  try {
    const object = await client.send(new HeadObjectCommand({ Bucket: state.bucket, Key: state.key }), {
      abortSignal: signal,
    });
    const isOurs =
      object.ContentLength === state.size &&
      object.Metadata?.[COMPLETION_TOKEN_METADATA] === state.completionToken &&
      object.Metadata?.[SOURCE_SHA_METADATA] === state.sha256;
    if (!isOurs) return undefined;
    const { ETag, VersionId, ChecksumCRC32, ChecksumCRC32C, ChecksumSHA1, ChecksumSHA256, $metadata } =
      object;
    return { ETag, VersionId, ChecksumCRC32, ChecksumCRC32C, ChecksumSHA1, ChecksumSHA256, $metadata };
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

/** What a look has found after a write that failed: the object may be there. Otherwise the write's error is thrown. */
export async function writtenAllTheSame<Written>(
  error: unknown,
  look: Promise<Written | undefined>,
): Promise<Written> {
  const written = await look.catch((unknown) => {
    // Who may not look at the object learns nothing from that.
    throw isRefusal(unknown) ? error : unknown;
  });
  if (!written) throw error;
  return written;
}

/** Whether S3 has refused the request itself. */
function isRefusal(error: unknown): boolean {
  const status = httpStatusOf(error) ?? 0;
  return status >= 400 && status < 500 && !isMissing(error);
}
