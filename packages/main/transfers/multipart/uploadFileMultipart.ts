/*
 * Takes one file through a whole multipart upload: identify the source, go on with an earlier
 * upload or create one, send what is missing, complete, verify, clear the saved state.
 * `uploadFileMultipart` looks after the file handle and decides which error the caller sees, while
 * `upload` holds the order of the steps. The source identity comes first because both the search
 * for an earlier upload and the creation of a new one need it. `sendMissingParts` then merges the
 * parts that S3 has with newly sent ones into one ordered list, which is what the completion
 * takes.
 */
import type { FileHandle } from 'node:fs/promises';
import type { CompletedPart } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { crc32ToBase64, takesChecksums } from './checksums.ts';
import { type Completion, completeUpload } from './completeUpload.ts';
import { createUpload } from './createUpload.ts';
import {
  MultipartNotStoredError,
  MultipartSourceChangedError,
  MultipartStatePersistenceError,
} from './errors.ts';
import { findExistingUpload } from './existingUpload.ts';
import type { UploadedPart } from './listParts.ts';
import type {
  MultipartUploadOptions,
  MultipartUploadOutcome,
  MultipartUploadState,
} from './multipartOptions.ts';
import { countParts, partLength } from './partPlan.ts';
import { sendParts } from './sendParts.ts';
import { type MultipartSource, openSource, readMultipartSourceIdentity } from './sourceIdentity.ts';
import { SourceRecheck } from './sourceRecheck.ts';
import { verifyUpload } from './verifyUpload.ts';

const smallestPart = 5 * 1024 * 1024;

/**
 * Uploads a file in parts, or goes on with an earlier upload of the same bytes. It never makes an object from two
 * versions of the file. After a failure or a stop the parts stay at S3: the caller goes on with them or aborts them.
 */
export async function uploadFileMultipart(options: MultipartUploadOptions): Promise<MultipartUploadOutcome> {
  const { partSize, filePath, fileHandle, controller } = options;
  // The check stands before the file is opened, so a bad size leaves nothing to close. It also
  // refuses NaN and fractions: 5_242_880 passes, 5_242_879 does not.
  if (!Number.isSafeInteger(partSize) || partSize < smallestPart) {
    throw new Error('Multipart part size must be at least 5 MiB');
  }
  // A handle that the caller passes in stays the caller's and is left open; only one opened here
  // is closed in `finally`.
  const file = fileHandle ?? (await openSource(filePath));
  try {
    // The `await` matters: without it `finally` would close the file while parts are still being
    // read, and the `catch` would miss the failure.
    return await upload(options, file);
  } catch (error) {
    // What a stop has broken off fails in many ways.
    if (!(error instanceof MultipartStatePersistenceError)) controller.throwIfStopped();
    throw error;
  } finally {
    if (!fileHandle) await file.close();
  }
}

async function upload(options: MultipartUploadOptions, file: FileHandle): Promise<MultipartUploadOutcome> {
  const { client, filePath, partSize, controller, expectedSourceMd5, onOffline } = options;
  const { longestStandstill = 30_000, longestSilence = 600_000 } = options;
  const { signal } = controller;
  // Settled before the file is read, because the reading is told the part size only when checksums
  // will be sent.
  const withChecksums = await takesChecksums(client);
  const source = await readMultipartSourceIdentity(filePath, controller, file, {
    md5: !!expectedSourceMd5,
    partSize: withChecksums ? partSize : undefined,
  });
  // The comparison comes before any upload is looked up or created, so a file with other content
  // than expected starts nothing at S3.
  if (expectedSourceMd5 && source.md5 !== expectedSourceMd5.toLowerCase()) {
    throw new MultipartSourceChangedError();
  }
  const plan = { size: source.size, partSize };
  const count = countParts(plan);

  const existing = await findExistingUpload(options, source);
  // An earlier run may have got as far as the completion. Then nothing is sent, and all parts
  // count as resumed.
  if (existing && 'completion' in existing) {
    return await succeed(options, existing.state, existing.completion, count);
  }
  // A stop during the search must not lead to a new upload at S3.
  controller.throwIfStopped();
  const state =
    existing?.state ?? (await createUpload(options, { source, withChecksums, longestStandstill }));

  const resumed = existing?.parts ?? new Map<number, UploadedPart>();
  const parts = await sendMissingParts(options, { file, source, state, resumed, longestStandstill });
  controller.throwIfStopped();
  // One value limits both steps. With the default of 30,000 ms, `verifyUpload` waits 937.5 ms
  // after its first failed look and doubles that up to 15,000, so a custom endpoint gets six looks
  // within about 29 seconds of waiting.
  const patience = longestStandstill;
  const completion = await withTransientRetry(
    () => completeUpload({ client, controller, state, parts, patience, longestSilence }),
    { signal, onOffline },
  );
  try {
    await verifyUpload({ client, controller, state, patience, onOffline });
  } catch (error) {
    // The parts are used up.
    if (error instanceof MultipartNotStoredError) await options.clearState().catch(() => {});
    // A failed clearing is swallowed above, so the caller still gets the error of the
    // verification. After any other error the state is not cleared here.
    throw error;
  }
  return await succeed(options, state, completion, resumed.size);
}

interface OpenUpload {
  file: FileHandle;
  source: MultipartSource;
  state: MultipartUploadState;
  /** The parts that S3 has already. */
  resumed: ReadonlyMap<number, UploadedPart>;
  longestStandstill: number;
}

/** Answers all parts in order once S3 has them, all of one version of the file. */
async function sendMissingParts(
  { client, filePath, fileHandle, controller, onProgress, ...options }: MultipartUploadOptions,
  { file, source, state, resumed, longestStandstill }: OpenUpload,
): Promise<CompletedPart[]> {
  const { size, partSize } = state;
  const plan = { size, partSize };
  const parts = new Map<number, CompletedPart>();
  for (const [number, { PartNumber, ETag, ChecksumCRC32 }] of resumed) {
    parts.set(number, { PartNumber, ETag, ChecksumCRC32 });
  }
  // An upload takes the checksums of all parts or of none.
  const sendsChecksums = source.crc32 && [...parts.values()].every(({ ChecksumCRC32 }) => ChecksumCRC32);
  // Part numbers begin at 1 and the list at 0, so part 1 takes `crc32[0]`. One resumed part
  // without a checksum turns them off for all the rest; with no resumed parts the source alone
  // decides.
  const checksumOf = (number: number) =>
    sendsChecksums ? crc32ToBase64(source.crc32![number - 1]!) : undefined;

  const recheck = await SourceRecheck.start(
    { path: filePath, file, isPinned: !!fileHandle, identity: source, controller },
    plan,
  );
  try {
    let completedBytes = 0;
    // Resumed and newly sent parts both pass through here, so the byte count and the recheck of
    // the source cover the same parts.
    const arrived = (number: number) => {
      completedBytes += partLength(plan, number);
      recheck.partSent(number);
    };
    // The sum is capped at the file's size: with 10 MiB completed and 3 MiB in flight of a 12 MiB
    // file, it reports 12.
    const report = (inFlight: number) => onProgress?.(Math.min(size, completedBytes + inFlight), size);
    for (const number of parts.keys()) arrived(number);
    report(0);
    const numbers = Array.from({ length: countParts(plan) }, (_, index) => index + 1);
    await sendParts({
      address: { client, bucket: state.bucket, key: state.key, uploadId: state.uploadId },
      file,
      plan,
      missing: numbers.filter((number) => !parts.has(number)),
      queueSize: options.queueSize,
      controller,
      transformBody: options.transformBody,
      checksumOf,
      onProgress: report,
      onSent: (number, ETag) => {
        parts.set(number, { PartNumber: number, ETag, ChecksumCRC32: checksumOf(number) });
        arrived(number);
      },
      onOffline: options.onOffline,
      longestStandstill,
    });
    // The list is handed out only after the recheck has finished. If that throws, `upload` never
    // reaches the completion.
    await recheck.finish();
    if (parts.size < numbers.length) throw new Error('Multipart upload is missing completed parts');
    // Parts may be recorded in any order, so the list is built from the ascending numbers. The
    // size check above is what allows the `!`.
    return numbers.map((number) => parts.get(number)!);
  } finally {
    await recheck.end();
  }
}

/** The object is there, so nothing is a failure any more. */
async function succeed(
  { clearState, onProgress }: MultipartUploadOptions,
  state: MultipartUploadState,
  output: Completion,
  resumedParts: number,
): Promise<MultipartUploadOutcome> {
  // Both outcomes become a value: a rejected clearing gives true, which tells the caller that the
  // saved state may still be there.
  const stateCleanupPending = await clearState().then(
    () => false,
    () => true,
  );
  onProgress?.(state.size, state.size);
  return { state, output, resumedParts, stateCleanupPending };
}
