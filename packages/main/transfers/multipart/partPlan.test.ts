/*
 * Checks the limits of the part plan with parts of 10 bytes, small enough to work out by hand: how
 * many parts a file may have, and which listed parts can belong to it.
 */
import { expect, test } from 'vitest';
import type { UploadedPart } from './listParts.ts';
import { countParts, validateExistingParts } from './partPlan.ts';

const partSize = 10;

test('takes 10,000 parts and not one more', () => {
  expect(countParts({ size: 100_000, partSize })).toBe(10_000);
  const message = 'Multipart upload would require 10001 parts; S3 allows at most 10,000';
  expect(() => countParts({ size: 100_001, partSize })).toThrow(message);
});

const sequence = 'Existing multipart upload contains an invalid part sequence';
// Each row lists pairs of number and size. 35 bytes make four parts, the last of 5 bytes, so a gap
// is fine, but numbers 0 and 5, a repeated number and a fourth part of 10 bytes are not.
test.each([
  [[[4, 5]], undefined],
  [
    [
      [1, 10],
      [3, 10],
    ],
    undefined,
  ],
  [[[0, 10]], sequence],
  [[[5, 10]], sequence],
  [
    [
      [1, 10],
      [1, 10],
    ],
    sequence,
  ],
  [[[4, 10]], 'Existing multipart part 4 has an unexpected size'],
])('judges parts of 35 bytes: %j', (listed, problem) => {
  const parts = listed.map(([PartNumber, Size]) => ({ PartNumber, Size, ETag: 'tag' }) as UploadedPart);
  const validate = () => validateExistingParts(parts, { size: 35, partSize });
  if (problem) expect(validate).toThrow(problem);
  else expect([...validate().values()]).toEqual(parts);
});
