/*
 * Checks how a partial file and its stored record lead to a plan for going on, which records are
 * rejected when read, and which ETags yield an MD5. The plans are made from records that went
 * through JSON first, as they would when read from disk.
 */
import { describe, expect, it } from 'vitest';
import { plainMd5FromETag } from '../../s3/eTags.ts';
import { parseDownloadResumeMetadata, planDownloadResume } from './resumePlan.ts';

const createdAt = '2026-01-31T12:00:00.000Z';
const metadata = { bucket: 'photos', key: 'a.jpg', etag: '"1"', totalBytes: 100, createdAt };
const object = { bucket: 'photos', key: 'a.jpg', eTag: '"1"', size: 100 };

// Each row changes one thing about a matching pair of record and object. With 40 bytes there and
// 30 flushed, the smaller number counts, so the offset is 30. The same holds for 100 bytes with 30
// flushed: the file has its full length, yet is not taken as complete. An object without an ETag
// skips that comparison.
it.each<[string, number, object | undefined, object, object]>([
  ['no partial file', 0, metadata, {}, { offset: 0 }],
  ['a partial file without a length', Number.NaN, undefined, {}, { offset: 0 }],
  ['no state', 5, undefined, {}, { offset: 0, discardReason: 'Resume metadata is missing or invalid' }],
  [
    'another object',
    5,
    metadata,
    { key: 'b.jpg' },
    { offset: 0, discardReason: 'Partial file belongs to a different S3 object' },
  ],
  ['another size', 5, metadata, { size: 99 }, { offset: 0, discardReason: 'S3 object size changed' }],
  [
    'another revision',
    5,
    metadata,
    { eTag: '"2"' },
    { offset: 0, discardReason: 'S3 object identity changed' },
  ],
  ['too much', 101, metadata, {}, { offset: 0, discardReason: 'Partial file is larger than the S3 object' }],
  ['all', 100, metadata, {}, { offset: 100, alreadyComplete: true }],
  ['a part', 40, metadata, { eTag: undefined }, { offset: 40 }],
  ['a part that the disk may have lost', 40, { ...metadata, flushedBytes: 30 }, {}, { offset: 30 }],
  ['all, but not for sure', 100, { ...metadata, flushedBytes: 30 }, {}, { offset: 30 }],
])('goes on after %s', (_, partialLength, state, changes, plan) => {
  const parsed = state && parseDownloadResumeMetadata(JSON.stringify(state));
  expect(planDownloadResume(partialLength, parsed, { ...object, ...changes })).toEqual(plan);
});

describe('a state', () => {
  // The first two texts fail to parse, while null and the empty list parse but have no fields. An
  // undefined createdAt is dropped by JSON.stringify, so that record simply lacks it.
  it.each([
    '',
    '{"bucket":"photos"',
    'null',
    '[]',
    ...[
      { bucket: 1 },
      { etag: null },
      { totalBytes: -1 },
      { totalBytes: '100' },
      { createdAt: undefined },
    ].map((change) => JSON.stringify({ ...metadata, ...change })),
  ])('is none: %s', (text) => {
    expect(parseDownloadResumeMetadata(text)).toBeUndefined();
  });
});

// The weak mark and the quotes are removed and the digits put in lower case; a part count such as
// -2 means there is no plain MD5.
it.each([
  ['W/"D41D8CD98F00B204E9800998ECF8427E"', 'd41d8cd98f00b204e9800998ecf8427e'],
  ['"d41d8cd98f00b204e9800998ecf8427e-2"', undefined],
  [undefined, undefined],
])('the MD5 in the ETag %s', (eTag, md5) => {
  expect(plainMd5FromETag(eTag)).toBe(md5);
});
