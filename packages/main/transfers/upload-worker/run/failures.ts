import {
  extractAwsErrorCode,
  hasCode,
  isTransientTransferError,
  metadataOf,
} from '../../../errors/awsErrors.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import {
  MultipartNotStoredError,
  MultipartPartsError,
  MultipartUnansweredError,
} from '../../multipart/index.ts';

/** Refusals that ask for another try: what was sent has suffered on its way, or something else happened meanwhile. */
const passingRefusals = [
  'AuthorizationHeaderMalformed',
  'BadDigest',
  'ConditionalRequestConflict',
  'IncompleteBody',
  'InvalidPart',
  'NoSuchUpload',
  'OperationAborted',
  'RequestTimeTooSkewed',
  'XAmzContentChecksumMismatch',
  'XAmzContentSHA256Mismatch',
];
const passingStatuses = [408, 409, 425, 429];
const notImplemented = 501;

const says = (error: unknown, text: string) => messageOf(error).includes(text);

export function isNoSuchUploadError(error: unknown): boolean {
  return (
    hasCode(error, 'NoSuchUpload') ||
    says(error, 'NoSuchUpload') ||
    says(error, 'The specified upload does not exist')
  );
}

/**
 * Whether the object may be refused only because it was to be public. A bucket that takes no ACL says so; one that blocks
 * public ones answers as if the user lacked the right to write.
 */
export function mayBeRefusedForAcl(error: unknown): boolean {
  const name = 'AccessControlListNotSupported';
  return hasCode(error, name, 'AccessDenied') || says(error, name);
}

/** The AWS CLI login belongs to somebody else by now. */
export function isIdentityChangeError(error: unknown): boolean {
  return hasCode(error, 'CliIdentityChanged');
}

/** The server has refused the upload for a reason that no other try changes, such as a missing right, or is out of order. */
export function isLastingRefusal(error: unknown): boolean {
  const lasting = [MultipartUnansweredError, MultipartNotStoredError, MultipartPartsError];
  if (lasting.some((type) => error instanceof type)) return true;
  const { httpStatusCode: status = 0, clockSkewCorrected } = metadataOf(error);
  if (status === notImplemented) return true;
  if (status < 400 || status >= 500 || passingStatuses.includes(status) || clockSkewCorrected) return false;
  return !hasCode(error, ...passingRefusals) && !isTransientTransferError(error);
}

/** What to log of a failure: nothing that could hold a secret. */
export function describeFailure(error: unknown): object {
  const { httpStatusCode: status, requestId } = metadataOf(error);
  return { code: extractAwsErrorCode(error), status, requestId, message: messageOf(error) };
}
