/*
 * Tests which bucket names are refused, and with which message.
 */
import { expect, test } from 'vitest';
import { bucketNameFault } from './inputs.ts';

const required = 'bucketName is required and must be a non-empty string';
const length = 'bucketName must be between 3 and 63 characters';
const characters = 'bucketName contains invalid characters';

// The checks run in the order type, length, characters, so each name passes those before the one
// it should fail. `photos\n` shows that a trailing line break is not overlooked.
test.each([
  [undefined, required],
  [['photos'], required],
  ['', required],
  ['ab', length],
  ['a'.repeat(64), length],
  ['Photos', characters],
  ['-photos', characters],
  ['photos.', characters],
  ['photos\n', characters],
  ['../photos', characters],
  ['abc', undefined],
  ['9'.repeat(63), undefined],
  ['my..photos-1', undefined],
  ['photos--usw2-az1--x-s3', undefined],
])('the bucket name %j: %s', (name, fault) => {
  expect(bucketNameFault(name)).toBe(fault);
});
