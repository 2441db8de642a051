/*
 * Checks how isLastingRefusal sorts failures, by HTTP status and code, by error class and by the
 * clock-skew flag, since its answer tells whether another try can help.
 */
import { expect, test } from 'vitest';
import { MultipartNotStoredError, MultipartUnansweredError } from '../../multipart/index.ts';
import { isLastingRefusal } from './failures.ts';

// 501 lasts although it is a 5xx. 409 and 429 pass by status, BadDigest and NoSuchUpload by name,
// and a missing status counts as 0, below the 4xx range.
test.each([
  [403, 'AccessDenied', true],
  [404, 'NoSuchBucket', true],
  [403, 'SignatureDoesNotMatch', true],
  [400, 'KeyTooLongError', true],
  [501, 'NotImplemented', true],
  [400, 'RequestTimeout', false],
  [404, 'NoSuchUpload', false],
  [409, 'ConditionalRequestConflict', false],
  [429, 'TooManyRequests', false],
  [400, 'BadDigest', false],
  [503, 'SlowDown', false],
  [undefined, 'ECONNRESET', false],
])('knows whether trying again can help after %s %s', (httpStatusCode, name, isLasting) => {
  expect(isLastingRefusal({ name, $metadata: { httpStatusCode } })).toBe(isLasting);
});

// The class decides before status or code is read, so ETIMEDOUT does not make the second one
// passing.
test.each([
  new MultipartNotStoredError('does not have the object', { isTaken: false }),
  Object.assign(new MultipartUnansweredError(), { code: 'ETIMEDOUT' }),
])('does not send a whole file again after $name', (error) => {
  expect(isLastingRefusal(error)).toBe(true);
});

test('tries again once the clock is set right', () => {
  const $metadata = { httpStatusCode: 403, clockSkewCorrected: true };
  expect(isLastingRefusal({ name: 'SignatureDoesNotMatch', $metadata })).toBe(false);
});
