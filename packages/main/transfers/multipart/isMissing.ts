import { failureCode } from '../transientErrors.ts';

const missing: unknown[] = ['NoSuchUpload', 'NoSuchKey', 'NotFound'];

/** Whether S3 says that it does not have the upload or the object. */
export function isMissing(error: unknown): boolean {
  const { $metadata } = (error ?? {}) as { $metadata?: { httpStatusCode?: number } };
  return $metadata?.httpStatusCode === 404 || missing.includes(failureCode(error));
}
