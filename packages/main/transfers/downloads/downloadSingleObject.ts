import { truncate } from 'node:fs/promises';
import { dirname } from 'node:path';
import { HeadObjectCommand } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { defaultFreeBytes } from '../../disk/freeBytes.ts';
import { isETagOfCiphertext } from '../../s3/eTags.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { downloadObjectResumable } from './downloadObjectResumable.ts';
import type { DownloadOptions, DownloadResult, DownloadTarget } from './downloadOptions.ts';
import { ArchivedObjectError, pausedError, SourceChangedError, tooLittleSpace } from './errors.ts';
import { discardsPartialFor, explainDiskFailure, explainStateFailure } from './failures.ts';
import { partialPathFor } from './partialPaths.ts';
import { planDownloadResume } from './resumePlan.ts';
import { discardSingleObjectDownload, partialLengthOf, ResumeState, readResumeState } from './resumeState.ts';

export interface SingleDownloadOptions extends Omit<DownloadOptions, 'onBytes' | 'onFlushed'> {
  bucket: string;
  key: string;
  /** Of a past version; otherwise the object is meant as it is now. */
  versionId?: string | undefined;
  /** The destination. */
  filePath: string;
  /** The `fileMark` of what was there when the user chose it. */
  replaced?: string | undefined;
  /** The folder that remembers unfinished downloads; it is beside the file when left out. */
  resumeStateDir?: string | undefined;
  /** Measures the free space of a folder. */
  freeBytes?: ((folder: string) => Promise<number | undefined>) | undefined;
  /** What an earlier download had left could not be used. */
  onDiscardPartial?: ((reason: string) => void) | undefined;
  /** The download begins; before that, nothing has been written. */
  onStart?: ((start: DownloadStart) => void) | undefined;
  onProgress?: ((bytes: number, totalBytes: number) => void) | undefined;
}

interface DownloadStart {
  totalBytes: number;
  resumeOffset: number;
  eTag: string | undefined;
}

type ObjectHead = Pick<DownloadTarget, 'size' | 'eTag' | 'isETagNoMd5'>;

/**
 * Downloads one object, and goes on with an unfinished download of the same revision. After a failure that can pass, what
 * has arrived stays for the next call.
 */
export async function downloadSingleObject(
  options: SingleDownloadOptions,
): Promise<DownloadResult & { totalBytes: number }> {
  const { filePath, resumeStateDir, signal } = options;
  try {
    const head = await readHead(options);
    const resumeOffset = await prepare(options, head);
    return { ...(await receive(options, head, resumeOffset)), totalBytes: head.size };
  } catch (error) {
    if (discardsPartialFor(error, signal) || (await partialLengthOf(filePath)) === 0) {
      await discardSingleObjectDownload(filePath, resumeStateDir);
    }
    throw signal?.aborted ? pausedError() : explainDiskFailure(error, dirname(filePath));
  }
}

async function readHead(options: SingleDownloadOptions): Promise<ObjectHead> {
  const { bucket: Bucket, key, versionId: VersionId, send, signal, sleep, maxAttempts } = options;
  const command = new HeadObjectCommand({ Bucket, Key: key, VersionId });
  const head = await withTransientRetry(() => send(command, signal && { abortSignal: signal }), {
    signal,
    sleep,
    maxAttempts,
  });
  if (isObjectArchived(head)) {
    const tier = head.ArchiveStatus ?? head.StorageClass ?? 'Glacier';
    const message = `${key} is archived (${tier}) and can't be downloaded until it is restored. Restore it first, then download it again.`;
    throw new ArchivedObjectError(message);
  }
  const size = head.ContentLength;
  if (size === undefined || !Number.isSafeInteger(size) || size < 0) {
    throw new Error(`S3 did not report a valid size for ${key}.`);
  }
  return { size, eTag: head.ETag || undefined, isETagNoMd5: isETagOfCiphertext(head) };
}

/** Answers where to go on, and leaves the partial file just as long. */
async function prepare(options: SingleDownloadOptions, { size, eTag }: ObjectHead): Promise<number> {
  const { bucket, key, filePath, resumeStateDir, onDiscardPartial, freeBytes = defaultFreeBytes } = options;
  const partialLength = await partialLengthOf(filePath);
  let resumeOffset = 0;
  if (partialLength > 0) {
    const state = await readResumeState(filePath, resumeStateDir);
    const { offset, discardReason } = planDownloadResume(partialLength, state, { bucket, key, eTag, size });
    const unknown =
      eTag && state?.etag
        ? undefined
        : "The object's ETag is unknown, so the partial file cannot be matched to it";
    const reason = discardReason ?? unknown;
    if (reason) {
      onDiscardPartial?.(reason);
      await discardSingleObjectDownload(filePath, resumeStateDir);
    } else {
      resumeOffset = offset;
      if (offset < partialLength) await truncate(partialPathFor(filePath), offset);
    }
  }
  const needed = size - resumeOffset;
  const free = await freeBytes(dirname(filePath));
  if (free !== undefined && free < needed) {
    throw tooLittleSpace(needed, free);
  }
  return resumeOffset;
}

async function receive(
  options: SingleDownloadOptions,
  object: ObjectHead,
  resumeOffset: number,
): Promise<DownloadResult> {
  const { bucket, key, versionId, filePath, replaced, resumeStateDir, onStart, onProgress } = options;
  const { size, eTag } = object;
  const state = await ResumeState.start(filePath, resumeStateDir, {
    bucket,
    key,
    etag: eTag,
    totalBytes: size,
    createdAt: new Date().toISOString(),
    flushedBytes: resumeOffset,
  }).catch((error) => {
    throw resumeStateDir ? explainStateFailure(error, resumeStateDir) : error;
  });
  onStart?.({ totalBytes: size, resumeOffset, eTag });
  let bytes = resumeOffset;
  try {
    const target = { ...object, bucket, key, versionId, finalPath: filePath, replaced };
    const result = await downloadObjectResumable(target, {
      ...options,
      onFlushed: (length) => state.flushed(length),
      onBytes(length) {
        bytes = Math.min(bytes + length, size);
        onProgress?.(bytes, size);
      },
    });
    await state.remove();
    return result;
  } catch (error) {
    // What the state still writes must not come back after it has been removed.
    await state.settled();
    if (!(error instanceof SourceChangedError)) throw error;
    const message = `${key} changed in S3 while it was downloading. The partial file was discarded; download it again.`;
    throw new SourceChangedError(message, { cause: error });
  }
}
