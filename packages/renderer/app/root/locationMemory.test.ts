/*
 * Checks how connections are named and, with the memory filled to its limit, which folder is
 * forgotten first.
 */
import { expect, test } from 'vitest';
import { locationProfileKey, recallLastLocation, rememberLastLocation } from './locationMemory.ts';

test('each connection has its own memory of a bucket, which forgets the oldest of 501', () => {
  const aws = locationProfileKey(' work ');
  const own = locationProfileKey('work', 'https://minio.example');
  expect([aws, own, locationProfileKey('')]).toEqual([
    'profile:work|',
    'profile:work|https://minio.example',
    'profile:default|',
  ]);

  rememberLastLocation(aws, 'first', 'a/');
  rememberLastLocation(aws, 'photos', '2026/');
  rememberLastLocation(own, 'photos', 'old/');
  // Writing `first` again makes it the newest, so `photos` on `aws` is now the oldest of three
  // entries.
  rememberLastLocation(aws, 'first', 'b/');
  // 3 and 497 make 500, which still fits; the next entry pushes one out.
  for (let i = 0; i < 497; i += 1) rememberLastLocation(own, `bucket-${i}`, 'x/');
  expect(recallLastLocation(aws, 'photos')).toBe('2026/');
  rememberLastLocation(own, 'one more', 'x/');
  expect(recallLastLocation(aws, 'photos')).toBe('');
  expect(recallLastLocation(own, 'photos')).toBe('old/');
  expect(recallLastLocation(aws, 'first')).toBe('b/');
});
