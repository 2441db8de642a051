import type { IncomingMessage } from 'node:http';
import { setTimeout as delay } from 'node:timers/promises';
import {
  type CompletedPart,
  CompleteMultipartUploadCommand,
  HeadObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { attemptsOf, httpStatusOf, isFailedCondition, isMissing } from '../../errors/awsErrors.ts';
import { hasOutdatedNotes } from '../../s3/copying/contentChecks.ts';
import { lookBeforeRepeating } from '../../s3/copying/lookBeforeRepeating.ts';
import { checkCondition, type WriteCondition, writeOnCondition } from '../../s3/writeOnCondition.ts';
import { MultipartUnansweredError } from './errors.ts';
import type { MultipartUploadOutcome, MultipartUploadState } from './multipartOptions.ts';
import { COMPLETION_TOKEN_METADATA, SOURCE_SHA_METADATA } from './objectMetadata.ts';
import type { MultipartTransferController } from './transferController.ts';

/** Bytes per millisecond at which even a small server joins parts, if it has to copy them. */
const slowestJoining = 50_000;

export type Completion = MultipartUploadOutcome['output'];

interface UploadToComplete {
  client: S3Client;
  controller: MultipartTransferController;
  state: MultipartUploadState;
  parts: CompletedPart[];
  /** Milliseconds without an answer after which the object is looked for, again and again. */
  patience: number;
  /** Milliseconds without a single byte from the server after which the upload has failed, unless it is very large. */
  longestSilence: number;
}

/** The answer to a completion, as soon as it begins. */
interface Answer {
  begun?: IncomingMessage;
}

/**
 * Makes the object from its parts, if it still has the state that was expected when the upload began. An answer that
 * got lost is no failure: the object itself tells whether it is there.
 */
export async function completeUpload(upload: UploadToComplete): Promise<Completion> {
  const { client, controller, state } = upload;
  const settled = new AbortController();
  const signal = AbortSignal.any([controller.signal, settled.signal]);
  const answer: Answer = {};
  try {
    return await Promise.race([
      requestCompletion(upload, answer, signal),
      lookForObject(upload, answer, signal),
    ]);
  } catch (error) {
    // Refused at the first try, it cannot have worked before; but an earlier call's own object may be in the way.
    if (isRefusal(error) && !isFailedCondition(error) && attemptsOf(error) === 1) throw error;
    // A stop ends the request, but perhaps too late.
    const until = controller.requestedStop ? AbortSignal.timeout(5000) : controller.signal;
    return await writtenAllTheSame(error, reconcilePossiblyCompletedUpload(client, state, until));
  } finally {
    settled.abort();
  }
}

async function requestCompletion(
  { client, state, parts }: UploadToComplete,
  answer: Answer,
  abortSignal: AbortSignal,
): Promise<Completion> {
  const place = { client, bucketName: state.bucket, key: state.key };
  const condition: WriteCondition = {
    ...(state.expectedRemoteEtag && { IfMatch: state.expectedRemoteEtag }),
    ...(state.expectedRemoteAbsent && { IfNoneMatch: '*' }),
  };
  const check = () => checkCondition(place, condition);
  // Servers other than AWS may overlook a condition, or refuse to know it.
  const mustLook = client.config.isCustomEndpoint && Object.keys(condition).length > 0;
  if (mustLook) await check();
  return await writeOnCondition(place, condition, async (asked) => {
    const command = new CompleteMultipartUploadCommand({
      Bucket: state.bucket,
      Key: state.key,
      UploadId: state.uploadId,
      MultipartUpload: { Parts: parts },
      MpuObjectSize: state.size,
      ...asked,
    });
    noteAnswer(command, answer);
    if (mustLook) command.middlewareStack.use(lookBeforeRepeating(check));
    return await client.send(command, { abortSignal });
  });
}

/** The SDK shows an answer only when all of it has come. */
function noteAnswer({ middlewareStack }: CompleteMultipartUploadCommand, answer: Answer): void {
  middlewareStack.add(
    (next) => async (args) => {
      const result = await next(args);
      answer.begun = (result.response as { body: IncomingMessage }).body;
      return result;
    },
    { name: 'corvaneNoteAnswer', step: 'deserialize', priority: 'low' },
  );
}

/**
 * An answer may also never come, on a connection that seems to live. Servers may need many minutes to join the parts:
 * some send blanks meanwhile, others say nothing.
 */
async function lookForObject(
  { client, state, patience, longestSilence }: UploadToComplete,
  answer: Answer,
  signal: AbortSignal,
): Promise<Completion> {
  const longest = Math.max(longestSilence, state.size / slowestJoining);
  let bytesRead: number | undefined;
  for (let silence = 0; silence < longest; silence += patience) {
    await delay(patience, undefined, { signal });
    const completed = await reconcilePossiblyCompletedUpload(client, state, signal).catch(() => undefined);
    if (completed) return completed;
    const bytesNow = answer.begun?.socket.bytesRead;
    if (bytesNow !== bytesRead) silence = 0;
    bytesRead = bytesNow;
  }
  throw new MultipartUnansweredError(
    `The server took the file, but did not confirm it within ${Math.round(longest / 60_000)} minutes.`,
  );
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
      object.Metadata?.[SOURCE_SHA_METADATA] === state.sha256 &&
      !hasOutdatedNotes(object);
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
