import {
  areKeysRefused,
  hasCode,
  httpStatusOf,
  isAccessDenied,
  isExpiredSignIn,
  isFailedCondition,
  isMissing,
  isOffline,
} from '../../errors/awsErrors.ts';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';

export type DriveErrorCode =
  | 'BAD_REQUEST'
  | 'NOT_FOUND'
  | 'NOT_AUTHENTICATED'
  | 'CONFLICT'
  | 'ARCHIVED'
  | 'ACCESS_DENIED'
  | 'OFFLINE'
  | 'NO_SPACE'
  | 'INTERNAL'
  | 'ANCHOR_EXPIRED'
  | 'READ_ONLY'
  | 'INVALID_NAME'
  | 'LOCAL_ONLY'
  | 'EXISTS'
  | 'NOT_EMPTY'
  | 'FOLDER_TOO_LARGE'
  | 'NOT_SUPPORTED';

/** Why a drive refuses something, in a code for the operating system and a sentence for the user. */
export class DriveError extends Error {
  override readonly name = 'DriveError';
  readonly code: DriveErrorCode;

  constructor(code: DriveErrorCode, message: string, options?: ErrorOptions) {
    super(message, options);
    this.code = code;
  }
}

/** What a failure means for the user who was `doing` something, such as "listing the folder". */
export function toDriveError(error: unknown, doing: string): DriveError {
  if (error instanceof DriveError) return error;
  const [code, message] = describe(error, doing);
  return new DriveError(code, message, { cause: error });
}

/** The codes of a sign-in that is not there any more. */
const signInCodes = ['NotLoggedIn', 'ConnectionChanged', 'CredentialsProviderError', 'ExpiredTokenException'];
const timeOuts = ['ETIMEDOUT', 'ECONNRESET', 'TimeoutError', 'NetworkingError', 'RequestTimeout', 'EPIPE'];

function describe(error: unknown, doing: string): [DriveErrorCode, string] {
  if (hasCode(error, 'UnfinishedMove', 'MirrorDestination')) return ['CONFLICT', messageOf(error)];
  if (isFailedCondition(error) || hasCode(error, 'SourceChanged'))
    return ['CONFLICT', `Someone else changed this item while you were ${doing}.`];
  if (isMissing(error) || hasCode(error, 'NoSuchBucket'))
    return ['NOT_FOUND', `The item no longer exists on S3 (${doing}).`];
  if (isExpiredSignIn(error) || areKeysRefused(error) || hasCode(error, ...signInCodes))
    return [
      'NOT_AUTHENTICATED',
      'Your Corvane sign-in has expired. Sign in again in Corvane to keep using this drive.',
    ];
  if (hasCode(error, 'InvalidObjectState'))
    return ['ARCHIVED', 'This object is archived. Restore it from Glacier in Corvane first.'];
  if (isAccessDenied(error) || hasCode(error, 'AllAccessDisabled') || httpStatusOf(error) === 403)
    return ['ACCESS_DENIED', `Access denied while ${doing}. Your role doesn't allow it.`];
  if (isOffline(error) || hasCode(error, ...timeOuts))
    return ['OFFLINE', `Can't reach S3 while ${doing}. Check your connection.`];
  if (isDiskFull(error)) return ['NO_SPACE', 'Not enough free disk space.'];
  return ['INTERNAL', `${doing} failed: ${messageOf(error).slice(0, 300)}`];
}
