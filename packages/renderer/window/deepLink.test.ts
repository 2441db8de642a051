/*
 * Checks links from both ends. What buildDeepLink writes must be read by parseDeepLink into the
 * same place, handwritten links show what else is accepted, and broken ones must fail with the
 * message for their fault.
 */
import { expect, test } from 'vitest';
import { buildDeepLink, isLinkRegion, parseDeepLink } from './deepLink.ts';

/**
 * A parsed link has an empty text for each part it does not name, so the expected places are
 * spread over this.
 */
const nowhere = { bucket: '', prefix: '', profile: '', region: '' };

test('a link leads back to the place that it was made for', () => {
  // The prefix holds characters that would split or end a query if they were not encoded.
  const place = {
    bucket: 'photos',
    prefix: 'ü & 1+1=2?/ #/',
    profile: 'Ana’s “work”',
    region: 'us-gov-west-1',
  };
  const link = buildDeepLink(place);
  expect(link).toMatch(
    /^ondrith-corvane:\/\/bucket\/photos\?prefix=[^&]+&profile=[^&]+&region=us-gov-west-1$/,
  );
  expect(parseDeepLink(link)).toEqual(place);
  expect(buildDeepLink({ ...nowhere, bucket: 'photos' })).toBe('ondrith-corvane://bucket/photos');
  expect(() => buildDeepLink({ bucket: ' ' })).toThrow('Select a bucket before copying a deep link');
});

// In a query "+" is read as a space. The host decides where the bucket comes from: with "bucket"
// the path wins and the parameter "logs" is ignored, with "open" the parameter counts.
test.each([
  ['mirelo://bucket/photos?prefix=a+b%2F', { bucket: 'photos', prefix: 'a b/' }],
  ['ondrith-corvane://bucket/p%68otos?bucket=logs', { bucket: 'photos' }],
  ['ondrith-corvane://open?profile=work&bucket=logs', { bucket: 'logs', profile: 'work' }],
  ['ondrith-corvane://open?profile=work', { profile: 'work' }],
  [`ondrith-corvane://bucket/abc?prefix=${'p'.repeat(1024)}`, { bucket: 'abc', prefix: 'p'.repeat(1024) }],
])('%s is understood', (link, place) => {
  expect(parseDeepLink(link)).toEqual({ ...nowhere, ...place });
});

// "%20" decodes to a space, which is not empty, so it fails as an invalid name and not as a
// missing one.
test.each([
  [
    'Unsupported Corvane link',
    ['photos', 'https://bucket/photos', 'mirelo://bucket:80/abc', 'mirelo://a@bucket/abc'],
  ],
  ['Deep-link bucket encoding is invalid', ['mirelo://bucket/%zz']],
  [
    'Deep link contains an invalid bucket name',
    ['Photos', 'ab', 'a'.repeat(64), 'a..b', '-abc', 'abc.', 'abc/def', '%20'].map(
      (name) => `mirelo://bucket/${name}`,
    ),
  ],
  ['Deep link does not contain a bucket name', ['mirelo://bucket/', 'mirelo://bucket?prefix=a']],
  [
    'Deep link contains an invalid prefix',
    ['%2Fa', 'a%00', 'p'.repeat(1025)].map((prefix) => `mirelo://bucket/abc?prefix=${prefix}`),
  ],
  [
    'Deep link contains an invalid profile',
    ['a%0Ab', 'p'.repeat(129)].map((profile) => `mirelo://open?profile=${profile}`),
  ],
  ['Deep link contains an invalid region', ['mirelo://bucket/abc?region=garage']],
])('%s: what is refused', (message, links) => {
  for (const link of links) expect(() => parseDeepLink(link), link).toThrow(message);
});

test('Regions that a link cannot name', () => {
  const regions = [
    'us-east-1',
    'us-gov-west-1',
    'auto',
    'garage',
    'fr-par',
    '',
    'us-east-12',
    'eusc-de-east-1',
  ];
  // The pattern wants exactly two letters first and a single digit last.
  expect(regions.filter(isLinkRegion)).toEqual(['us-east-1', 'us-gov-west-1']);
});
