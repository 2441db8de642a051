/*
 * Checks in which order the parts of an error are searched for a bucket's Region, and what is
 * logged. A Region found is noted once at debug level, while a redirect that names none gives a
 * warning.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getBucketRegionFromError } from './bucketRegion.ts';

const header = { headers: { 'x-amz-bucket-region': ' eu-north-1 ' } };

beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

// The Region fields are joined with `??`, so a blank `Region` still hides a filled `region`; the
// search then moves on to the header. Plain messages and strings are not searched.
test.each<[unknown, string | undefined]>([
  [{ Region: 'eu-west-1 ', $response: header }, 'eu-west-1'],
  [{ Region: null, bucketRegion: 'eu-west-2' }, 'eu-west-2'],
  [{ Region: ' ', region: 'eu-west-1', $response: header }, 'eu-north-1'],
  [{ Region: ' ', region: 'eu-west-1' }, undefined],
  [{ response: header }, 'eu-north-1'],
  [{ $response: {}, Endpoint: 'far.s3.eu-west-3.amazonaws.com' }, 'eu-west-3'],
  [{ Endpoint: 'far.S3-sa-east-1.amazonaws.com' }, 'sa-east-1'],
  [{ Endpoint: 'far.s3.amazonaws.com', $metadata: { region: 'us-west-2' } }, 'us-west-2'],
  [{ Endpoint: 's3.eu-west-3.storage.example' }, undefined],
  [new Error('eu-west-1'), undefined],
  ['eu-west-1', undefined],
  [null, undefined],
])('finds the Region in %j', (error, region) => {
  expect(getBucketRegionFromError(error)).toBe(region);
  expect(console.debug).toHaveBeenCalledTimes(region ? 1 : 0);
  expect(console.warn).not.toHaveBeenCalled();
});

test('warns of a redirect to nowhere without showing the request', () => {
  // The extra field stands for request data; the exact match on the warning proves that only the
  // error's name is printed.
  getBucketRegionFromError({ name: 'Unknown', $metadata: { httpStatusCode: 301 }, secret: 'secret' });
  expect(vi.mocked(console.warn).mock.calls).toEqual([
    ['[getBucketRegionFromError] Could not determine region from PermanentRedirect error (Unknown).'],
  ]);
});
