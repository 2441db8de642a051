/*
 * Sorts the errors of a download and words them for the user. A run first asks whether an error
 * concerns all objects; if not, it is described and listed for its one object, and the others go
 * on. What ends the whole download is explained separately, with the folder or the sign-in that
 * needs attention.
 */
import { dirname } from 'node:path';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import {
  areKeysRefused,
  extractAwsErrorCode,
  hasCode,
  isExpiredSignIn,
  isMissing,
  isOffline,
} from '../../errors/awsErrors.ts';
import { isDiskFull, isWriteForbidden } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { SourceChangedError } from '../downloads/errors.ts';

/** Whether no other object of the job would fare better. */
export function endsAll(error: unknown): boolean {
  // A full or read-only disk, a missing bucket, a lost network or a refused sign-in would meet the
  // next object just the same.
  const isOfAll = isDiskFull(error) || hasCode(error, 'EROFS', 'EIO', 'NoSuchBucket');
  return isOfAll || isOffline(error) || isExpiredSignIn(error) || areKeysRefused(error);
}

/** For what ends a whole download: the error that tells the user what to do, or the same error. */
export function explainFailure(error: unknown, { destination }: { destination: string }): unknown {
  // The folder that holds the destination: for `/data/out.zip` the user reads `/data`.
  const folder = dirname(destination);
  let message: string;
  if (isDiskFull(error)) {
    message = `The disk with ${folder} is full. Free some space there, then try again: what has arrived is kept.`;
  } else if (isWriteForbidden(error)) {
    message = `Corvane may not write to ${folder}. Choose another folder, or get the right to write there and try again.`;
  } else if (isExpiredSignIn(error) || areKeysRefused(error)) {
    message = 'Your sign-in is no longer accepted. Sign in again, then resume the download.';
  } else return error;
  // The first error stays as the cause, so its code is not lost to the logs.
  return new Error(message, { cause: error });
}

/** Why an object is not there, for the user. */
export function describeFailure(error: unknown, key: string): MultiDownloadJob['failures'][number] {
  // The code is kept beside the sentence, which often does not contain it.
  return { key, error: sentenceFor(error, key), code: extractAwsErrorCode(error) };
}

function sentenceFor(error: unknown, key: string): string {
  if (isMissing(error)) return `${key} is no longer in the bucket. Resume the download to go on without it.`;
  if (error instanceof SourceChangedError) {
    return `${key} changed in S3 after the download was reviewed. Resume the download to get it as it is now.`;
  }
  if (hasCode(error, 'InvalidObjectState')) {
    return `${key} is archived and can't be downloaded until it is restored. Restore it first, then resume the download.`;
  }
  // An error without a message would otherwise leave an empty line in the list.
  return messageOf(error) || 'Download failed';
}
