/*
 * Tests the checks on names, buckets and routes, and the naming of routing modes, without any AWS.
 * Accepted input is compared with the exact object meant for the SDK, and refused input with a
 * part of its message, since toThrow looks for the text anywhere in it.
 */
import type { BucketOfMultiRegion } from '@corvane/bridge/bucket-settings/multiRegionAccessPoints.ts';
import { expect, test } from 'vitest';
import { classifyMrapRouting, validateMrapCreateInput, validateMrapRoutes } from './multiRegionInputs.ts';

/**
 * The names differ from each other, so a refusal comes from the count and not from a duplicate.
 */
const many = (count: number) => Array.from({ length: count }, (_, index) => `bucket-${index}`);

test('what is to be made goes to AWS without blanks and empty accounts', () => {
  const buckets = [
    ' films ',
    { bucket: 'music', bucketAccountId: ' 123456789012 ' },
    { bucket: 'art', bucketAccountId: '' },
  ];
  // Twenty-five times a1 makes 50 characters, the longest name allowed. The blanks around it do
  // not count, as they are trimmed first.
  expect(validateMrapCreateInput({ name: ` ${'a1'.repeat(25)} `, buckets })).toEqual({
    Name: 'a1'.repeat(25),
    Regions: [{ Bucket: 'films' }, { Bucket: 'music', BucketAccountId: '123456789012' }, { Bucket: 'art' }],
  });
});

test.each<[name: string, buckets: BucketOfMultiRegion[], fault: string]>([
  ['ab', many(2), 'name must be 3–50'],
  ['a'.repeat(51), many(2), 'name must be 3–50'],
  ['films-', many(2), 'name must be 3–50'],
  ['films', many(1), 'Choose between 2 and 17 buckets'],
  ['films', many(18), 'Choose between 2 and 17 buckets'],
  ['films', ['art', { bucket: 'art' }], 'Duplicate bucket: art'],
  ['films', ['art', ' '], 'Invalid bucket name: (empty)'],
  ['films', ['art', { bucket: 'music', bucketAccountId: '12345' }], 'Invalid bucket account ID for music'],
])('%s over %j is refused', (name, buckets, fault) => {
  expect(() => validateMrapCreateInput({ name, buckets })).toThrow(fault);
});

/**
 * The cast lets through dials that the types forbid, such as a text or undefined, because the
 * window's input is not checked at run time by its types.
 */
const dial = (trafficDialPercentage: unknown, place: object = { region: 'eu-west-1' }) =>
  ({ ...place, trafficDialPercentage }) as never;

test('a route needs only a Region, and its dial may be a text', () => {
  expect(validateMrapRoutes([dial('100'), dial(0, { bucket: ' art ' })])).toEqual([
    { Region: 'eu-west-1', TrafficDialPercentage: 100 },
    { Bucket: 'art', TrafficDialPercentage: 0 },
  ]);
});

// Each row but the first has two routes, so it gets past the check of the count and fails at the
// one it is meant for.
test.each([
  [[dial(100)], 'A route update requires 2–17 routes'],
  [[dial(100), dial(0, {})], 'Every route requires a bucket or Region'],
  [[dial(100), dial(50)], 'Traffic dial percentage must be'],
  [[dial(100), dial(undefined)], 'Traffic dial percentage must be'],
  [[dial(0), dial(0)], 'At least one route must remain active'],
])('%j are no routes', (routes, fault) => {
  expect(() => validateMrapRoutes(routes)).toThrow(fault);
});

// The last row shows that two routes with none active fall under MULTI_ACTIVE too, as that is what
// remains when the other modes do not fit.
test.each([
  [[100, 100], 'ACTIVE_ACTIVE'],
  [[100, 0], 'ACTIVE_PASSIVE'],
  [[100, 100, 0], 'MULTI_ACTIVE'],
  [[0, 0], 'MULTI_ACTIVE'],
])('%j is %s', (dials, mode) => {
  expect(classifyMrapRouting(dials.map((TrafficDialPercentage) => ({ TrafficDialPercentage })))).toBe(mode);
});
