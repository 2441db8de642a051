import { redactSecrets, safeTruncate } from '@corvane/bridge/app/redaction/index.ts';
import { describeAbsence } from '../../connections/index.ts';
import {
  extractAwsErrorCode,
  hasCode,
  httpStatusOf,
  isAccessDenied,
  isMissing,
  isPreconditionFailedError,
} from '../../errors/awsErrors.ts';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { InsufficientDiskSpaceError, retryInTransfers } from './errors.ts';

/** Failures after which no bytes that have arrived can be of use any more. */
const hopeless = [
  'ChecksumMismatch',
  'SizeMismatch',
  'SourceChanged',
  'NoSuchKey',
  'NotFound',
  'InvalidObjectState',
];

/** Whether what has arrived is to be thrown away after this failure. */
export function discardsPartialFor(error: unknown, signal?: AbortSignal): boolean {
  return !signal?.aborted && (hasCode(error, ...hopeless) || isPreconditionFailedError(error));
}

/** Why an object or a past version was not downloaded, for the user; empty when nobody knows. */
export function reasonOf(error: unknown, versionId: string | undefined): string {
  const message = messageOf(error);
  // The list of transfers has no past versions.
  if (message) return versionId ? message.replace(retryInTransfers, 'save the version there again') : message;
  // S3 says nothing when it is only asked about an object.
  if (isMissing(error)) return describeAbsence(versionId);
  if (!isAccessDenied(error)) return '';
  return `Access denied. This needs ${versionId ? 's3:GetObjectVersion' : 's3:GetObject'}.`;
}

/** One line for the log, without what a request was signed with. */
export function describeDownloadFailure(error: unknown): string {
  const status = httpStatusOf(error);
  const text = safeTruncate(messageOf(error).replace(/\s+/g, ' ').trim(), 300);
  return redactSecrets(`${extractAwsErrorCode(error)}${status ? ` HTTP ${status}` : ''}: ${text}`);
}

/** The error that tells the user what the file system did not take of a download to this folder. */
export function explainDiskFailure(error: unknown, folder: string): unknown {
  if (isDiskFull(error)) {
    const message = `The disk with ${folder} is full. What has arrived is kept: free some space there, then ${retryInTransfers}.`;
    return new InsufficientDiskSpaceError(message, { cause: error });
  }
  if (hasCode(error, 'EFBIG')) {
    const message = 'The file is larger than this disk can hold as one file. Choose another place for it.';
    return Object.assign(new Error(message, { cause: error }), { code: 'EFBIG' });
  }
  return error;
}

/** Explains a failure in the folder that remembers unfinished downloads, which can be on another disk than the file. */
export function explainStateFailure(error: unknown, folder: string): unknown {
  if (!isDiskFull(error)) return error;
  const message = `The disk with Corvane's own data (${folder}) is full. Free some space there, then download the file again.`;
  return new InsufficientDiskSpaceError(message, { cause: error });
}
