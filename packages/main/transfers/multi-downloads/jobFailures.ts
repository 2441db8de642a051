import { dirname } from 'node:path';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import {
  areKeysRefused,
  extractAwsErrorCode,
  hasCode,
  isExpiredSignIn,
  isMissing,
  isOffline,
} from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';

const fullDisk = ['ENOSPC', 'EDQUOT'];

/** Whether no other object of the job would fare better. */
export function endsAll(error: unknown): boolean {
  const isOfAll = hasCode(error, ...fullDisk, 'EROFS', 'EIO', 'NoSuchBucket');
  return isOfAll || isOffline(error) || isExpiredSignIn(error) || areKeysRefused(error);
}

/** The error that tells the user what to do when it is a full disk, or the same error. */
export function explainFullDisk(error: unknown, { destination }: { destination: string }): unknown {
  if (!hasCode(error, ...fullDisk)) return error;
  const message = `The disk with ${dirname(destination)} is full. Free some space there, then try again: what has arrived is kept.`;
  return new Error(message, { cause: error });
}

/** Why an object is not there, for the user. */
export function describeFailure(error: unknown, key: string): MultiDownloadJob['failures'][number] {
  return { key, error: sentenceFor(error, key), code: extractAwsErrorCode(error) };
}

function sentenceFor(error: unknown, key: string): string {
  if (isMissing(error)) return `${key} is no longer in the bucket.`;
  if (hasCode(error, 'InvalidObjectState')) {
    return `${key} is archived and can't be downloaded until it is restored. Restore it first, then resume the download.`;
  }
  return messageOf(error) || 'Download failed';
}
