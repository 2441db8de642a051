/*
 * Checks that `fitsChecksum` accepts matching bytes, refuses others, and passes over a checksum
 * made from parts.
 */
import { expect, test } from 'vitest';
import { fitsChecksum } from './fitsChecksum.ts';

// The checksums that the standards give for this text.
const text = Buffer.from('123456789');

test.each([
  ['crc32', 'y/Q5Jg=='],
  ['crc32c', '4waSgw=='],
  ['crc64nvme', 'rosUhgp5mIg='],
  ['sha1', '98O8HYCOBHMq32eZZczDTKeuNEE='],
  ['sha256', 'FeKw08M4keuw8e9gnsQZQgwg4yDOlMZfvIwzEkSOsiU='],
])('compares an object with its %s', async (name, sum) => {
  const headers = { [`x-amz-checksum-${name}`]: sum };
  expect(await fitsChecksum(text, headers)).toBe(true);
  expect(await fitsChecksum(Buffer.from('12345678'), headers)).toBe(false);
  // With the suffix the strings would differ if compared, so `true` shows that this header was
  // skipped.
  expect(await fitsChecksum(text, { [`x-amz-checksum-${name}`]: `${sum}-2` })).toBe(true);
});
