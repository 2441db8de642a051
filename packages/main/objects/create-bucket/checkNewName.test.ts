/*
 * Checks the rules for names of new buckets through the error that checkNewName throws, where the
 * texts of all broken rules are joined by spaces in the order of the rules.
 */
import { expect, it } from 'vitest';
import { checkNewName } from './checkNewName.ts';

const length = 'Bucket name must be between 3 and 63 characters.';
const ends = 'Bucket name must start and end with a lowercase letter or number.';
const characters = 'Bucket name can only contain lowercase letters, numbers, hyphens, and dots.';
const hyphens = 'Bucket name cannot start or end with a hyphen.';

// “-” breaks the length and hyphen rules but not the one on ends, which lets names of fewer than
// two characters pass.
it.each([
  ['ab', length],
  ['a', length],
  ['-', `${length} ${hyphens}`],
  ['a'.repeat(64), length],
  ['my_bucket', `${ends} ${characters}`],
  ['MyBucket', `${ends} ${characters}`],
  ['bücher', `${ends} ${characters}`],
  ['-abc', `${ends} ${hyphens}`],
  ['.abc', ends],
  ['a..b', 'Bucket name must not contain consecutive dots.'],
  ['192.168.1.1', 'Bucket name cannot be formatted as an IP address.'],
])('refuses %s', (name, message) => {
  expect(() => checkNewName(name)).toThrow(expect.objectContaining({ code: 'InvalidBucketName', message }));
});

it.each(['abc', 'a'.repeat(63), 'www.example.com', '1.2.3', '1.2.3.4.5', 'a--b'])('takes %s', checkNewName);
