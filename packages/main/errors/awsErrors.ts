import type { ResponseMetadata } from '@smithy/types';

interface Fields {
  name?: unknown;
  /** The code that a service has given. */
  Code?: unknown;
  /** The code that Node.js or this program has given. */
  code?: unknown;
  message?: unknown;
  $metadata?: ResponseMetadata & { clockSkewCorrected?: boolean };
}

const fieldsOf = (error: unknown) => (error ?? {}) as Fields;

/** What the AWS SDK calls an error whose reply names none. */
const placeholders: unknown[] = ['Error', 'Unknown', 'UnknownError'];

/** The stable code of a failed AWS call. Services and clients name it differently. */
export function extractAwsErrorCode(error: unknown): string {
  const { Code, code, name } = fieldsOf(error);
  const given = Code ?? code ?? name;
  const status = httpStatusOf(error);
  if (status && (!given || placeholders.includes(given))) return `HTTP_${status}`;
  return String(given ?? 'UnknownError');
}

export function hasCode(error: unknown, ...codes: string[]): boolean {
  return codes.includes(extractAwsErrorCode(error));
}

/** What the client tells of the reply and of its tries; nothing when no server has answered. */
export function metadataOf(error: unknown): NonNullable<Fields['$metadata']> {
  return fieldsOf(error).$metadata ?? {};
}

export function httpStatusOf(error: unknown): number | undefined {
  return metadataOf(error).httpStatusCode;
}

/** How often the client has sent a request by itself. */
export function attemptsOf(error: unknown): number {
  return metadataOf(error).attempts ?? 1;
}

/**
 * Whether a service says that it does not have what was asked for. Only the code tells whether that is an object, its
 * bucket or a setting of it.
 */
export function isMissing(error: unknown): boolean {
  return httpStatusOf(error) === 404 || hasCode(error, 'NoSuchUpload', 'NoSuchKey', 'NotFound');
}

/** Whether a server answers a read with "No Content": some do so in place of an error when a bucket lacks a setting. */
export function hasNoContent(reply: { $metadata: ResponseMetadata }): boolean {
  return reply.$metadata.httpStatusCode === 204;
}

/** Whether the user lacks a right. Replies without a body tell it by their status alone. */
export function isAccessDenied(error: unknown): boolean {
  return hasCode(error, 'AccessDenied', 'AccessDeniedException', 'Forbidden', 'HTTP_403');
}

/** Whether the service does not know the access key, or its secret is another one. */
export function areKeysRefused(error: unknown): boolean {
  return hasCode(error, 'InvalidAccessKeyId', 'SignatureDoesNotMatch');
}

/** Whether only a new sign-in, or renewed keys, can help. */
export function isExpiredSignIn(error: unknown): boolean {
  const codes = [
    'CredentialsExpired',
    'ExpiredToken',
    'ExpiredTokenException',
    'InvalidToken',
    'RequestExpired',
    'TokenRefreshRequired',
  ];
  // The AWS CLI gives no code.
  return hasCode(error, ...codes) || String(fieldsOf(error).message).includes('CLI session expired');
}

/** Whether an object is not, or no longer, what a condition of the request expects. */
export function isPreconditionFailedError(error: unknown): boolean {
  return httpStatusOf(error) === 412 || hasCode(error, 'PreconditionFailed');
}

/** Whether a condition of the request does not hold, or another writer was at the key at that moment. */
export function isFailedCondition(error: unknown): boolean {
  return isPreconditionFailedError(error) || hasCode(error, 'ConditionalRequestConflict');
}

/** Whether a server says that it does not know what a request asks for. */
export function isNotImplemented(error: unknown): boolean {
  return (
    [405, 501].includes(httpStatusOf(error) ?? 0) || hasCode(error, 'NotImplemented', 'MethodNotAllowed')
  );
}

/** Whether a server refuses a write because it does not know its condition, and not because that does not hold. */
export function refusesCondition(error: unknown): boolean {
  const isNamed = /\bif-(none-)?match\b/i.test(String(fieldsOf(error).message));
  return isNotImplemented(error) || (httpStatusOf(error) === 400 && isNamed);
}

/** Whether S3 refuses a request because it came to the wrong Region. */
export function isRedirect(error: unknown): boolean {
  return (
    httpStatusOf(error) === 301 ||
    hasCode(
      error,
      'PermanentRedirect',
      'AuthorizationHeaderMalformed',
      'IncorrectEndpoint',
      'IllegalLocationConstraintException',
    )
  );
}

/** Whether there is no way to the server at the moment. */
export function isOffline(error: unknown): boolean {
  const codes = [
    'ENETUNREACH',
    'ENETDOWN',
    'EHOSTUNREACH',
    'EHOSTDOWN',
    'EADDRNOTAVAIL',
    'EAI_AGAIN',
    'ENOTFOUND',
    // The server is not there, for example because it starts anew.
    'ECONNREFUSED',
    // A sign-in or a list of buckets was given up.
    'NoAnswer',
  ];
  // The AWS CLI, which then cannot renew its keys, gives no code, nor does the SDK when nobody takes its connection.
  const complaints =
    /Could not connect to the endpoint URL|socket did not establish a connection|server could not be reached within/;
  return hasCode(error, ...codes) || complaints.test(String(fieldsOf(error).message));
}

const transientCodes = [
  'ECONNRESET',
  'ETIMEDOUT',
  'EPIPE',
  'ERR_STREAM_PREMATURE_CLOSE',
  'NetworkingError',
  'TimeoutError',
  'RequestTimeout',
  'RequestTimeoutException',
  'RequestTimeTooSkewed',
  'InternalError',
  'ServiceUnavailable',
  'SlowDown',
  'ThrottlingException',
  'TooManyRequestsException',
  'RequestLimitExceeded',
  'ProvisionedThroughputExceededException',
];

/** Whether a failure may pass by itself, so that the request is worth repeating. A stop never is. */
export function isTransientTransferError(error: unknown): boolean {
  const { name, message } = fieldsOf(error);
  if (name === 'AbortError') return false;
  const status = httpStatusOf(error);
  if (status === 429 || (status && status >= 500 && status <= 599)) return true;
  if (isOffline(error) || hasCode(error, ...transientCodes)) return true;
  // A server's words may hold any name that a user has chosen.
  const isAnswered = status !== undefined;
  return !isAnswered && /socket hang up|premature close|aborted by the server|network/i.test(String(message));
}

/** Whether a service has answered that it will not do something, whenever and however often it is asked. */
export function isDefiniteRefusal(error: unknown): boolean {
  if (httpStatusOf(error) === undefined || isExpiredSignIn(error)) return false;
  return isNotImplemented(error) || !isTransientTransferError(error);
}
