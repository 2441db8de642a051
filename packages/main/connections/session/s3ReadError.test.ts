/*
 * Feeds `describeS3ReadError` refusals, bare HTTP statuses and ordinary errors, and compares the
 * code and the sentence it returns word for word. `status` and `failure` build the errors, and the
 * table pairs each with its answer when no version is asked for. The last test passes a version id
 * and looks only at the wording that depends on it.
 */
import { expect, test } from 'vitest';
import { describeS3ReadError } from './s3ReadError.ts';

const denied = {
  code: 'AccessDenied',
  error:
    'Unable to preview object: AccessDenied. This profile cannot read the object. ' +
    'Check s3:GetObject and the bucket/key policy, then retry.',
};
/**
 * Not an `Error`, so no message is read from it: a bare 401 gives its code and no reason.
 */
const status = (httpStatusCode: number) => ({ $metadata: { httpStatusCode } });
const failure = (name: string, message: string, httpStatusCode: number) =>
  Object.assign(new Error(message), { name, ...status(httpStatusCode) });

// A message wins over the advice unless it says nothing beyond the code. With 503 the code is
// `HTTP_503`, whose advice follows the dash; 502 has no advice, so the text ends at the code.
test.each([
  [{ Code: 'AccessDenied', message: 'Access Denied' }, denied],
  [{ name: 'Forbidden' }, denied],
  [failure('Unknown', 'UnknownError', 403), denied],
  [status(401), { code: 'NotAuthenticated', error: 'Unable to preview object: NotAuthenticated' }],
  [
    failure('NotFound', 'UnknownError', 404),
    {
      code: 'NotFound',
      error:
        'Unable to preview object: NotFound — There is no such object. It may have been deleted or renamed.',
    },
  ],
  [
    failure('UnknownError', 'NotFound', 404),
    {
      code: 'NotFound',
      error:
        'Unable to preview object: NotFound — There is no such object. It may have been deleted or renamed.',
    },
  ],
  [
    failure('NoSuchKey', 'The specified key does not exist.', 404),
    {
      code: 'NoSuchKey',
      error: 'Unable to preview object: NoSuchKey — The specified key does not exist.',
    },
  ],
  [
    failure('Unknown', 'UnknownError', 502),
    { code: 'HTTP_502', error: 'Unable to preview object: HTTP_502' },
  ],
  [
    failure('Unknown', 'UnknownError', 503),
    {
      code: 'HTTP_503',
      error:
        'Unable to preview object: HTTP_503 — The server is too busy to answer. Wait a moment, then try again.',
    },
  ],
  [
    failure('Unknown', 'UnknownError', 400),
    {
      code: 'HTTP_400',
      error:
        'Unable to preview object: HTTP_400 — The sign-in may have expired, or the object is encrypted with a key that only its owner has (SSE-C).',
    },
  ],
  [
    new Error('The disk is full'),
    { code: 'Error', error: 'Unable to preview object: Error — The disk is full' },
  ],
  [undefined, { code: 'UnknownError', error: 'Unable to preview object: UnknownError' }],
])('tells why %j stopped a read', (error, told) => {
  expect(describeS3ReadError(error, 'Unable to preview object')).toEqual(told);
});

test('a past version needs a right of its own, and can be gone while the object is there', () => {
  // The id `v1` alone switches the permission and the sentence about absence; 404 still becomes
  // `NotFound` first.
  const tell = (status: number) =>
    describeS3ReadError(failure('Unknown', 'UnknownError', status), 'Unable to read the object', 'v1').error;
  expect(tell(403)).toContain('Check s3:GetObjectVersion and');
  expect(tell(404)).toContain('This version no longer exists.');
});
