/*
 * Runs verifyCopy over pairs of object heads and pins which evidence it reports, or that it
 * reports none. Between them the rows cover the order of its checks: equal sizes first, then a
 * checksum that both offer, then the ETags, and the bare size when nothing stronger can be
 * compared.
 */
import { expect, test } from 'vitest';
import type { ObjectHead } from '../../../s3/findObject.ts';
import { verifyCopy } from './verifyCopy.ts';

const [md5, other] = ['"1cb251ec0d568de6a929b520c4aed8d1"', '"9e107d9d372bb6826bd81d3542a419d6"'];
const kms = { ServerSideEncryption: 'aws:kms:dsse' } as const;

// Where both sides offer a checksum, it alone decides: in the second row the ETags match, yet the
// answer is undefined.
test.each<[string, Partial<ObjectHead>, Partial<ObjectHead>, string | undefined]>([
  ['the same checksum', { ChecksumCRC32: 'a=' }, { ChecksumCRC32: 'a=', ETag: md5 }, 'checksum'],
  [
    'another checksum beside the same ETag',
    { ChecksumSHA1: 'a=', ETag: md5 },
    { ChecksumSHA1: 'b=', ETag: md5 },
    undefined,
  ],
  [
    'only one checksum in common',
    { ChecksumCRC32: 'a=', ChecksumSHA256: 'c=' },
    { ChecksumSHA256: 'c=' },
    'checksum',
  ],
  ['checksums of parts', { ChecksumCRC32: 'a=-2', ETag: md5 }, { ChecksumCRC32: 'b=-3', ETag: md5 }, 'etag'],
  ['ETags in other forms', { ETag: md5 }, { ETag: md5.replaceAll('"', '').toUpperCase() }, 'etag'],
  ['another ETag', { ETag: md5 }, { ETag: other }, undefined],
  ['the ETag of parts', { ETag: '"1cb251ec0d568de6a929b520c4aed8d1-2"' }, { ETag: other }, 'size'],
  ['the ETag of an encrypted form', { ETag: md5, ...kms }, { ETag: other, ...kms }, 'size'],
  ["the ETag under a customer's key", { ETag: md5, SSECustomerAlgorithm: 'AES256' }, { ETag: other }, 'size'],
  ['another size beside the same ETag', { ETag: md5, ContentLength: 5 }, { ETag: md5 }, undefined],
  ['no size', { ContentLength: undefined }, { ContentLength: undefined }, undefined],
])('%s', (_, source, copy, evidence) => {
  // A row that names no ContentLength gets 4 on both sides, since verifyCopy gives up at once
  // without equal sizes.
  const head = { $metadata: {}, ContentLength: 4 };
  expect(verifyCopy({ ...head, ...source }, { ...head, ...copy })).toBe(evidence);
});
