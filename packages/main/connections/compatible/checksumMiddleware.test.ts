import { Readable } from 'node:stream';
import { expect, it } from 'vitest';
import { inputRequestsChecksum, rewriteRequiredChecksumToMd5 } from './checksumMiddleware.ts';

it.each([
  [undefined, false],
  [{ Bucket: 'photos', ChecksumMode: 'ENABLED' }, false],
  [{ ChecksumAlgorithm: '', ChecksumCRC32: undefined }, false],
  [{ ChecksumSHA256: 'abc=' }, true],
  [{ ChecksumType: 'FULL_OBJECT' }, true],
])('sees whether %o asks for a checksum', (input, asked) => {
  expect(inputRequestsChecksum(input)).toBe(asked);
});

it('replaces every checksum of a buffered body, however its name is written', () => {
  const headers = {
    'X-Amz-Checksum-Crc32': 'a',
    'x-amz-checksum-sha256': 'b',
    'X-Amz-Sdk-Checksum-Algorithm': 'CRC32',
    'x-amz-checksum-type': 'COMPOSITE',
  };
  expect(rewriteRequiredChecksumToMd5({ headers, body: Buffer.from('é') }, false)).toBe(true);
  expect(headers).toEqual({ 'x-amz-checksum-type': 'COMPOSITE', 'content-md5': 'Zt3Nl8/eq7L2+4qZm0vHbw==' });
});

it.each([
  ['that the caller chose', { body: 'text', asked: true }],
  ['of a stream', { body: Readable.from(['text']) }],
  ['without a body', {}],
  ['with a checksum behind the body', { body: 'text', headers: { 'X-Amz-Trailer': 'x-amz-checksum-crc32' } }],
  ['that has Content-MD5', { body: 'text', headers: { 'Content-MD5': 'abc=' } }],
])(
  'leaves a request alone %s',
  (_, { body, asked = false, headers }: { body?: unknown; asked?: boolean; headers?: object }) => {
    const request = { headers: { 'x-amz-checksum-crc32': 'a', ...headers }, body };
    const before = { ...request.headers };
    expect(rewriteRequiredChecksumToMd5(request, asked)).toBe(false);
    expect(request.headers).toEqual(before);
  },
);
