import { redactSecrets, safeTruncate } from '@corvane/bridge/app/redaction/index.ts';
import { failureCode } from '../transientErrors.ts';
import { isPreconditionFailedError } from '../upload-worker/run/failures.ts';
import { InsufficientDiskSpaceError } from './errors.ts';

/** After these no bytes that have arrived can be of use any more. */
const hopeless: unknown[] = [
  'ChecksumMismatch',
  'SizeMismatch',
  'SourceChanged',
  'NoSuchKey',
  'NotFound',
  'InvalidObjectState',
];

interface Failed {
  name?: unknown;
  message?: unknown;
  $metadata?: { httpStatusCode?: number };
}

/** Whether what has arrived is to be thrown away after this failure. */
export function discardsPartialFor(error: unknown, signal?: AbortSignal): boolean {
  const { name } = (error ?? {}) as Failed;
  if (signal?.aborted || !error || name === 'AbortError') return false;
  return (
    [failureCode(error), name].some((code) => hopeless.includes(code)) || isPreconditionFailedError(error)
  );
}

/** One line for the log, without what a request was signed with. */
export function describeDownloadFailure(error: unknown): string {
  const { message, $metadata } = (error ?? {}) as Failed;
  const status = $metadata?.httpStatusCode ? ` HTTP ${$metadata.httpStatusCode}` : '';
  const text = safeTruncate(
    String(message ?? error)
      .replace(/\s+/g, ' ')
      .trim(),
    300,
  );
  return redactSecrets(`${failureCode(error) ?? 'Error'}${status}: ${text}`);
}

/** The error that tells the user what the file system did not take. */
export function explainDiskFailure(error: unknown): unknown {
  const { code } = (error ?? {}) as NodeJS.ErrnoException;
  if (code === 'ENOSPC' || code === 'EDQUOT') {
    const message =
      'The disk is full. What has arrived is kept: free some space, then Retry the download in Transfers.';
    return new InsufficientDiskSpaceError(message, { cause: error });
  }
  if (code === 'EFBIG') {
    const message = 'The file is larger than this disk can hold as one file. Choose another place for it.';
    return Object.assign(new Error(message, { cause: error }), { code });
  }
  return error;
}
