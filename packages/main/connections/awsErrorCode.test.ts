import { expect, it } from 'vitest';
import { extractAwsErrorCode } from './awsErrorCode.ts';

const status = (httpStatusCode: number) => ({ $metadata: { httpStatusCode } });

it.each([
  [{ Code: 'NoSuchKey', code: 'X' }, 'NoSuchKey'],
  [{ code: 'ECONNRESET', name: 'Error' }, 'ECONNRESET'],
  [{ name: 'TimeoutError' }, 'TimeoutError'],
  [status(403), 'HTTP_403'],
  [{ name: 'Unknown', ...status(502) }, 'HTTP_502'],
  [Object.assign(new Error('No XML'), status(429)), 'HTTP_429'],
  [new Error('No network'), 'Error'],
  [{}, 'UnknownError'],
  [null, 'UnknownError'],
  ['text', 'UnknownError'],
])('reads the code of %j', (error, code) => {
  expect(extractAwsErrorCode(error)).toBe(code);
});
