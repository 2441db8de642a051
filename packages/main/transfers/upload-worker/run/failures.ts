import { failureCode, isTransientTransferError } from '../../transientErrors.ts';

interface Failed {
  name?: unknown;
  Code?: unknown;
  code?: unknown;
  message?: unknown;
  $metadata?: { httpStatusCode?: number; requestId?: string; clockSkewCorrected?: boolean };
}

const expiredSignInCodes = [
  'CredentialsExpired',
  'ExpiredToken',
  'ExpiredTokenException',
  'InvalidToken',
  'RequestExpired',
  'TokenRefreshRequired',
];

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

const fieldsOf = (error: unknown) => (error ?? {}) as Failed;

const isNamed = (error: unknown, ...names: unknown[]) => {
  const { name, Code, code } = fieldsOf(error);
  return [name, Code, code].some((each) => names.includes(each));
};

const says = (error: unknown, text: string) => String(fieldsOf(error).message ?? '').includes(text);

/** The object is not, or no longer, what the upload expected. */
export function isPreconditionFailedError(error: unknown): boolean {
  return isNamed(error, 'PreconditionFailed') || fieldsOf(error).$metadata?.httpStatusCode === 412;
}

export function isNoSuchUploadError(error: unknown): boolean {
  return (
    isNamed(error, 'NoSuchUpload') ||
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
  return isNamed(error, name, 'AccessDenied') || says(error, name);
}

/** The AWS CLI login belongs to somebody else by now. */
export function isIdentityChangeError(error: unknown): boolean {
  return isNamed(error, 'CliIdentityChanged');
}

/** Only a new sign-in, or renewed keys, can help. */
export function isExpiredSignInError(error: unknown): boolean {
  // The AWS CLI gives no code.
  return isNamed(error, ...expiredSignInCodes) || says(error, 'CLI session expired');
}

/** The server has refused the upload for a reason that no other try changes, such as a missing right. */
export function isLastingRefusal(error: unknown): boolean {
  const { httpStatusCode: status = 0, clockSkewCorrected } = fieldsOf(error).$metadata ?? {};
  if (status === notImplemented) return true;
  if (status < 400 || status >= 500 || passingStatuses.includes(status) || clockSkewCorrected) return false;
  return !isNamed(error, ...passingRefusals) && !isTransientTransferError(error);
}

/** What to log of a failure: nothing that could hold a secret. */
export function describeFailure(error: unknown): object {
  const { name, message, $metadata } = fieldsOf(error);
  const { httpStatusCode: status, requestId } = $metadata ?? {};
  return { name, code: failureCode(error), status, requestId, message };
}
