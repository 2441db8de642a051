import { existsSync } from 'node:fs';
import { mkdir, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { GetObjectCommandOutput } from '@aws-sdk/client-s3';
import { Retries } from '../../async/transientRetry.ts';
import { isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { isETagOfCiphertext, plainMd5FromETag } from '../../s3/eTags.ts';
import type { DownloadOptions, DownloadResult, DownloadTarget } from './downloadOptions.ts';
import {
  DestinationChangedError,
  DestinationInUseError,
  pausedError,
  SourceChangedError,
  TransferIntegrityError,
} from './errors.ts';
import { fileMark, moveIntoPlace } from './moveIntoPlace.ts';
import { PartialFile } from './partialFile.ts';
import { partialPathFor } from './partialPaths.ts';
import { isWorthRanges, type RangesOptions, receiveRanges } from './receiveRanges.ts';
import { receiveStream } from './receiveStream.ts';
import { partialLengthOf } from './resumeState.ts';

type Findings = Pick<DownloadResult, 'verification' | 'metadata'>;
type AttemptOptions = DownloadOptions & Pick<RangesOptions, 'mayAskAhead'>;

/**
 * Fetches an object into a file, going on with what an earlier call has left beside it. The file takes its place in
 * one step, and only when all of it is there and was found right; until then, and after a failure, an old file there
 * is untouched, and so is one that is written there meanwhile. Two calls for one destination must not run at once.
 */
export async function downloadObjectResumable(
  target: DownloadTarget,
  options: DownloadOptions,
): Promise<DownloadResult> {
  const { finalPath, size } = target;
  const { signal } = options;
  const partialPath = partialPathFor(finalPath);
  await mkdir(dirname(finalPath), { recursive: true });
  const { replaced = await fileMark(finalPath) } = target;
  const retries = new Retries(options);
  const left = await partialLengthOf(finalPath);
  const resumedFromOffset = left > size ? 0 : left;
  if (resumedFromOffset > 0) options.onResume?.(resumedFromOffset);
  let farthest = resumedFromOffset;
  let wasWrong = false;
  for (let attempts = 1; ; attempts++) {
    try {
      signal?.throwIfAborted();
      // A storage that serves few at once has refused the others.
      const mayAskAhead = attempts === 1;
      const found = await fillPartialFile(target, partialPath, { ...options, mayAskAhead });
      signal?.throwIfAborted();
      await moveIntoPlace(partialPath, finalPath, replaced);
      return { bytes: size, ...found, resumedFromOffset, attempts };
    } catch (error) {
      if (error instanceof DestinationInUseError || error instanceof DestinationChangedError) throw error;
      if (signal?.aborted) throw pausedError();
      if (error instanceof TransferIntegrityError) {
        await rm(partialPath, { force: true });
        if (wasWrong) throw error;
        wasWrong = true;
        farthest = 0;
        continue;
      }
      if (isPreconditionFailedError(error)) {
        const message = `${target.key} changed in S3 after the download was reviewed. Review the download again.`;
        throw new SourceChangedError(message, { cause: error });
      }
      // Nobody could tell whether the rest is of the same revision.
      if (!target.eTag) await rm(partialPath, { force: true });
      const length = await partialLengthOf(finalPath);
      if (length > farthest) retries.progressed();
      farthest = Math.max(farthest, length);
      await retries.next(error).catch((final) => {
        throw signal?.aborted ? pausedError() : final;
      });
    }
  }
}

/** Receives what is missing, and tells by what the whole was found right, and what is noted about it. */
async function fillPartialFile(
  target: DownloadTarget,
  partialPath: string,
  options: AttemptOptions,
): Promise<Findings> {
  const file = await PartialFile.open(partialPath, target, options);
  try {
    const findings = await fillAndVerify(target, file, options);
    // A power cut must not find the old file gone and the new one still on its way. Without an old one, the system
    // writes when it likes: waiting for that can double the time.
    if (target.isLasting || existsSync(target.finalPath)) await file.flush();
    return findings;
  } finally {
    await file.close();
  }
}

async function fillAndVerify(
  target: DownloadTarget,
  file: PartialFile,
  options: AttemptOptions,
): Promise<Findings> {
  const { key, size, eTag, isETagNoMd5 } = target;
  const expected = isETagNoMd5 ? undefined : plainMd5FromETag(eTag);
  if (expected) file.startHashing(size, options.signal);
  const output = file.length < size || size === 0 ? await receive(target, file, options) : undefined;
  if (file.length > size) {
    const message = `${key}: received ${file.length} bytes but S3 listed ${size}`;
    throw new TransferIntegrityError('SizeMismatch', message);
  }
  if (file.length < size) {
    const message = `Connection closed after ${file.length} of ${size} bytes`;
    throw Object.assign(new Error(message), { code: 'ERR_STREAM_PREMATURE_CLOSE' });
  }
  const metadata = output?.Metadata;
  if (!expected || (output && isETagOfCiphertext(output))) return { verification: 'size', metadata };
  const actual = await file.md5();
  if (actual !== expected) {
    const message = `${key}: MD5 ${actual} does not match ETag ${expected}`;
    throw new TransferIntegrityError('ChecksumMismatch', message);
  }
  return { verification: 'md5', metadata };
}

async function receive(
  target: DownloadTarget,
  file: PartialFile,
  options: AttemptOptions,
): Promise<GetObjectCommandOutput> {
  const { proxyEnv, allowSelfSigned, extraCa } = options.networkOptions ?? {};
  const isDirect = !proxyEnv && !allowSelfSigned && !options.transformBody;
  // Without an ETag, parts received side by side could be of different revisions.
  const inRanges = target.eTag && isDirect && isWorthRanges(target.size - file.length);
  const output = inRanges && (await receiveRanges({ ...options, target, file, extraCa }));
  return output || (await receiveStream(target, file, options));
}
