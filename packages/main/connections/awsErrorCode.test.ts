import { expect, it } from 'vitest';
import { extractAwsErrorCode } from './awsErrorCode.ts';

const status = (httpStatusCode: number) => ({ $metadata: { httpStatusCode } });

it.each([
  [{ Code: 'NoSuchKey', code: 'X' }, 'NoSuchKey'],
  [{ code: 'ECONNRESET', name: 'Error' }, 'ECONNRESET'],
  [{ name: 'TimeoutError' }, 'TimeoutError'],
  [status(403), 'HTTP_403'],
  [Object.assign(new Error('x'), status(500)), 'Error'],
  [{}, 'UnknownError'],
  [null, 'UnknownError'],
  ['text', 'UnknownError'],
])('reads the code of %j', (error, code) => {
  expect(extractAwsErrorCode(error)).toBe(code);
});
