/*
 * Checks which EventBridge patterns count as being for the bucket 'photos', and how single
 * matchers judge a value. Both tables hold near misses beside the hits, so a matcher that grows
 * too generous fails as surely as one that is too strict.
 */
import { expect, test } from 'vitest';
import { eventPatternTargetsBucket } from './eventPatternTargetsBucket.ts';
import { patternValueMatches } from './patternValues.ts';

const source = ['aws.s3'];
const bucketNamed = (...name: unknown[]) => ({ source, detail: { bucket: { name } } });

// The case with $or names only 'films' and still expects a match: such patterns are not worked out
// but reported as unverified. The pattern with only an account expects none, as nothing in it
// points to S3.
test.each<[string, unknown, boolean]>([
  ['this bucket', bucketNamed('photos'), true],
  ['another bucket', bucketNamed('photos-archive'), false],
  ['buckets that begin like it', bucketNamed({ prefix: 'pho' }), true],
  ['all buckets', { source }, true],
  ['its ARN in China', { source, resources: ['arn:aws-cn:s3:::photos'] }, true],
  ['its ARN, but another name', { ...bucketNamed('films'), resources: ['arn:aws:s3:::photos'] }, false],
  ['another service', { source: ['aws.ec2'], 'detail-type': ['Object Created'] }, false],
  ['what CloudTrail tells of S3', { source, 'detail-type': ['AWS API Call via CloudTrail'] }, false],
  ['a bucket without a source', { detail: { bucket: { name: ['photos'] } } }, true],
  ['anything at all', { account: ['123456789012'] }, false],
  ['one of several things', { source, detail: { $or: [{ bucket: { name: ['films'] } }] } }, true],
  ['a list', [], false],
])('a rule for %s', (_, pattern, matches) => {
  expect(eventPatternTargetsBucket(JSON.stringify(pattern), 'photos').matches).toBe(matches);
});

test('a rule without a readable pattern is for no bucket', () => {
  for (const text of [undefined, '', '{'])
    expect(eventPatternTargetsBucket(text, 'photos').matches).toBe(false);
});

// The wildcard a\*b* has a plain star and then an open one, so it admits 'a*bc' but not 'axbc'.
// Operands of the wrong type admit nothing, even under anything-but, where ['films', 5] would
// otherwise let 'photos' through. The entry with 'constructor' makes sure that names inherited
// from Object don't pass for operators.
test.each<[unknown, string, boolean]>([
  [{ prefix: { 'equals-ignore-case': 'PHO' } }, 'photos', true],
  [{ suffix: 5 }, 'photos', false],
  [{ wildcard: 'photos-*' }, 'photos-', true],
  [{ wildcard: 'photos-*' }, 'photos', false],
  [{ wildcard: 'a\\*b*' }, 'a*bc', true],
  [{ wildcard: 'a\\*b*' }, 'axbc', false],
  [{ 'equals-ignore-case': 'PHOTOS' }, 'photos', true],
  [{ exists: false }, 'photos', false],
  [{ 'anything-but': ['films', 'tmp'] }, 'photos', true],
  [{ 'anything-but': ['films', 5] }, 'photos', false],
  [{ 'anything-but': { prefix: 'tmp' } }, 'tmp-photos', false],
  [{ 'anything-but': { prefix: ['tmp', 'old'] } }, 'photos', true],
  [{ 'anything-but': { constructor: 'tmp' } }, 'photos', false],
  [{ numeric: ['>', 5] }, '6', false],
  [null, 'null', false],
])('%j and %s', (matcher, value, matches) => {
  expect(patternValueMatches(matcher, value)).toBe(matches);
});
