import { expect, test } from 'vitest';
import { codedError } from '../errors/codedError.ts';
import { answerInRegion } from './answerInRegion.ts';

test('says that a Region may lack the service, and otherwise what the service has said', async () => {
  const answer = answerInRegion('S3 Vectors', (_, work) => work({}));
  const failing = (code: string) => answer('me-south-1', () => Promise.reject(codedError(code, 'No.')));
  expect(await failing('ENOTFOUND')).toEqual({
    success: false,
    error:
      'S3 Vectors has no address in me-south-1. This Region may not have it, or this computer is offline.',
    code: 'UnknownEndpoint',
  });
  expect(await failing('AccessDenied')).toEqual({ success: false, error: 'No.', code: 'AccessDenied' });
});
