/*
 * Turns what was thrown while reading or saving a text into a reply for the window. Both exported
 * functions share describe for failures that mean the same either way, and add their own cases
 * around it. The first match wins, so the order of the checks decides which message users see.
 */
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import type { EditConflict } from '@corvane/bridge/objects/objectText.ts';
import {
  extractAwsErrorCode,
  hasCode,
  httpStatusOf,
  isAccessDenied,
  isFailedCondition,
  isMissing,
} from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { withAdvice } from '../../s3/copying/copyErrors.ts';
import { ChangedSinceOpened } from './saveText.ts';

/** The reply that an object could not be read as text. */
export function whyNotRead(error: unknown, { bucketName, key }: ObjectAddress): CodedFailure {
  // Has to come before the check for denied access: S3 refuses to read an archived object with
  // InvalidObjectState and status 403, which would pass for missing permissions below.
  const known = describe(error);
  if (known) return known;
  const place = `s3://${bucketName}/${key}`;
  if (isMissing(error) || hasCode(error, 'NoSuchBucket')) {
    return refuse(
      `Object not found: ${place}. Check the bucket and object key, then load again.`,
      'NotFound',
    );
  }
  if (isAccessDenied(error) || httpStatusOf(error) === 403) {
    return refuse(
      'Access denied. Check your permissions for this bucket and object, then load again.',
      'AccessDenied',
    );
  }
  const reason = messageOf(error) || 'Unknown error';
  return refuse(
    `Unable to load object: ${reason}. Check the bucket, key, and connection, then retry.`,
    extractAwsErrorCode(error),
  );
}

/** The reply that a text was not saved. */
export function whyNotSaved(error: unknown): EditConflict {
  // Found before anything was written, so the ETag of the newer object is known and goes along.
  if (error instanceof ChangedSinceOpened) {
    return { ...refuse(error.message, 'EDIT_CONFLICT'), currentETag: error.currentETag };
  }
  // Here the write itself was refused by its condition. The window gets the same code, but no
  // current ETag.
  if (isFailedCondition(error)) {
    return refuse('The object changed while saving. Reload before trying again.', 'EDIT_CONFLICT');
  }
  return describe(error) ?? failureOf(error, 'Text edit failed');
}

/** What has nothing to do with the connection, in plain words. */
function describe(error: unknown): CodedFailure | undefined {
  if (hasCode(error, 'NotLoggedIn')) return refuse(messageOf(error));
  if (hasCode(error, 'NotText')) return refuse(messageOf(error), 'NotText');
  if (hasCode(error, 'InvalidObjectState', 'ObjectNotInActiveTierError')) {
    return refuse(messageOf(withAdvice(error)), 'InvalidObjectState');
  }
  // HEAD answers with the status alone.
  const hasOwnKey = /server.side encryption|SSE-C/i.test(messageOf(error));
  // Status 400 has many causes, so the message must also mention the encryption. Otherwise
  // undefined lets the caller go on to its general reply.
  if (httpStatusOf(error) !== 400 || !hasOwnKey) return undefined;
  return refuse(
    'The object is encrypted with a key that only its owner has (SSE-C), so its text cannot be opened here.',
    extractAwsErrorCode(error),
  );
}
