import { expect, test } from 'vitest';
import { describeS3ReadError } from './s3ReadError.ts';

const denied = {
  code: 'AccessDenied',
  error:
    'Unable to preview object: AccessDenied. This profile cannot read the object. ' +
    'Check s3:GetObject and the bucket/key policy, then retry.',
};
const status = (httpStatusCode: number) => ({ $metadata: { httpStatusCode } });

test.each([
  [{ Code: 'AccessDenied', message: 'Access Denied' }, denied],
  [{ name: 'Forbidden' }, denied],
  [{ name: 'Unknown', message: 'UnknownError', ...status(403) }, denied],
  [status(401), { code: 'NotAuthenticated', error: 'Unable to preview object: NotAuthenticated' }],
  [
    { name: 'NotFound', message: 'UnknownError', ...status(404) },
    { code: 'NotFound', error: 'Unable to preview object: NotFound' },
  ],
  [
    { name: 'UnknownError', message: 'NotFound', ...status(404) },
    { code: 'NotFound', error: 'Unable to preview object: NotFound' },
  ],
  [
    { name: 'NoSuchKey', message: 'The specified key does not exist.', ...status(404) },
    {
      code: 'NoSuchKey',
      error: 'Unable to preview object: NoSuchKey — The specified key does not exist.',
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
