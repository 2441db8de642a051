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

/** Whether no other object of the job would fare better. */
export function endsAll(error: unknown): boolean {
  const isOfAll = hasCode(error, 'ENOSPC', 'EDQUOT', 'NoSuchBucket');
  return isOfAll || isOffline(error) || isExpiredSignIn(error) || areKeysRefused(error);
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
