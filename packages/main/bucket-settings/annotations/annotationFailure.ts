/*
 * Turns an error from an annotation request into a coded refusal that tells the user what to do.
 * The code is settled first, from the error or else from the HTTP status, and then picks the
 * sentence from `reasons`. AWS's own message follows that sentence, or stands alone when there is
 * none.
 */
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import { httpStatusOf } from '../../errors/awsErrors.ts';
import { failureOf, refuse } from '../../requests/answer.ts';

/**
 * A `Map` and not a plain object: a code like `constructor` would otherwise find an inherited
 * property.
 */
const reasons = new Map([
  [
    'AnnotationLimitExceeded',
    'This object already has the maximum of 1,000 annotations. Delete one before adding another.',
  ],
  ['AnnotationNameTooLong', 'Annotation names are limited to 512 bytes.'],
  ['InvalidAnnotationName', 'S3 rejected the annotation name. Names cannot start with "aws" or "s3".'],
  [
    'UnsupportedMediaType',
    'S3 rejected the content because it is not valid UTF-8 text. Encode binary data as Base64 first.',
  ],
  ['NoSuchAnnotation', 'This annotation no longer exists. Refresh the list.'],
  ['NoSuchKey', 'The object no longer exists (or the selected version was removed).'],
  ['NoSuchBucket', 'The bucket no longer exists.'],
  [
    'PreconditionFailed',
    'The object changed since it was loaded, so the annotation was not changed. Refresh the Inspector and try again.',
  ],
  ['InvalidPrefix', 'S3 rejected the annotation prefix filter.'],
  [
    'NotImplemented',
    'This endpoint does not support S3 Annotations. Annotations are available on AWS S3 general purpose buckets.',
  ],
  ['MethodNotAllowed', 'This bucket or endpoint does not support S3 Annotations.'],
]);

/** What some statuses mean, whatever code comes with them. */
const codesByStatus = new Map([
  [412, 'PreconditionFailed'],
  [415, 'UnsupportedMediaType'],
]);

/** Says why S3 has refused a request for annotations, and what to do. `operation` is the right that it needs. */
export function annotationFailure(error: unknown, operation: string): CodedFailure {
  const { error: detail, code: given } = failureOf(error, 'Unknown S3 error');
  // Zero stands for an error without an HTTP status and matches none of the cases below.
  const status = httpStatusOf(error) ?? 0;
  // A code with a reason of its own wins over the status. Status 412 with the code `Odd` becomes
  // `PreconditionFailed`; 403 with `Forbidden` stays `Forbidden`.
  const code = reasons.has(given) ? given : (codesByStatus.get(status) ?? given);
  const denied = `Access denied. The active profile needs permission for the S3 ${operation} API on this object (and KMS access when the bucket uses SSE-KMS).`;
  // Status 403 is enough for the text on permissions, whatever the code, unless `reasons` has
  // something more exact.
  const reason = reasons.get(code) ?? (code === 'AccessDenied' || status === 403 ? denied : undefined);
  return refuse(reason ? `${reason} AWS: ${detail}` : detail, code);
}
