/*
 * Checks how a directory bucket's name and Region become its addresses, and which combinations are
 * refused. All of it is worked out from text, so no server is needed.
 */
import { expect, test } from 'vitest';
import { getDirectoryBucketEndpoints, validateDirectoryBucketInput } from './directoryBucketNames.ts';

const name = 'logs--use1-az4--x-s3';

test.each([
  ['us-east-1', 'us-east-1.amazonaws.com'],
  ['us-gov-west-1', 'us-gov-west-1.amazonaws.com'],
  ['cn-north-1', 'cn-north-1.amazonaws.com.cn'],
])('knows where a bucket in %s is reached', (region, host) => {
  // The name is given with blanks around it, which must not show up in the zonal address.
  expect(getDirectoryBucketEndpoints(` ${name} `, region)).toEqual({
    zoneId: 'use1-az4',
    regionalEndpoint: `https://s3express-control.${host}`,
    zonalEndpoint: `https://${name}.s3express-use1-az4.${host}`,
    addressingStyle: 'virtual-hosted',
    sessionAuth: 'sdk-managed',
  });
});

// The second name has the ending but no zone before it. The Region us-east-10 fails because only
// one digit may stand at the end.
test.each([
  ['logs', 'us-east-1'],
  ['logs--x-s3', 'us-east-1'],
  [name, ''],
  [name, 'us-east-10'],
  [name, 'evil.example/us-east-1'],
])('knows none for %s in "%s"', (bucket, region) => {
  expect(() => getDirectoryBucketEndpoints(bucket, region)).toThrow('A valid directory bucket name');
});

test('a new bucket is named after its zone', () => {
  const sound = { name, zoneId: 'use1-az4', region: 'ap-southeast-2' };
  expect(validateDirectoryBucketInput({ ...sound, name: ` ${name}` })).toEqual(sound);
  expect(() => validateDirectoryBucketInput({ ...sound, name: 'Logs--use1-az4--x-s3' })).toThrow('3–63');
  // This zone is well formed by itself, and is refused only because the name ends with az4.
  expect(() => validateDirectoryBucketInput({ ...sound, zoneId: 'use1-az5' })).toThrow('Zone ID must match');
  expect(() => validateDirectoryBucketInput({ ...sound, region: 'us-east' })).toThrow('AWS Region');
});
