/*
 * Pins down by form alone which texts count as links, and which one a launch yields.
 */
import { expect, test } from 'vitest';
import { findCorvaneDeepLink, parseCorvaneDeepLink } from './linkAddress.ts';

const bucket = 'ondrith-corvane://bucket/photos';

test.each([
  `${bucket}?prefix=logs%2F2024%2F&region=eu-west-1`,
  'mirelo://bucket/photos',
  'ONDRITH-Corvane://bucket/photos',
  'ondrith-corvane://open?profile=work',
  `${bucket}#`,
])('%s is a link', (text) => {
  // Parsing changes only the scheme's case here. A bare `#` passes because its `hash` is empty,
  // though `href` keeps the sign.
  expect(parseCorvaneDeepLink(text)?.href).toBe(text.replace(/^ONDRITH-Corvane/, 'ondrith-corvane'));
});

test.each([
  '',
  undefined,
  'photos',
  'https://bucket/photos',
  'ondrith-corvane:bucket/photos',
  'ondrith-corvane://BUCKET/photos',
  'ondrith-corvane://auth/callback?code=1',
  'ondrith-corvane://open?region=eu-west-1',
  'ondrith-corvane://open?profile=',
  'ondrith-corvane://ana@bucket/photos',
  'ondrith-corvane://:secret@bucket/photos',
  'ondrith-corvane://bucket:80/photos',
  `${bucket}#part`,
])('%s is none', (text) => {
  // Hosts under such custom schemes keep their case, so `BUCKET` does not match `bucket`.
  expect(parseCorvaneDeepLink(text)).toBeUndefined();
});

test('a link can have 4,096 characters', () => {
  // Padding lengthens only the bucket's name, so nothing but length separates the two texts.
  const longest = bucket.padEnd(4096, 's');
  expect([longest, `${longest}s`].map((text) => Boolean(parseCorvaneDeepLink(text)))).toEqual([true, false]);
});

test('of a launch, the first link counts, in its normal form', () => {
  const args = ['--flag', 'https://example.com', 'MIRELO://bucket/a b?prefix=ü', bucket];
  // The last argument is a link too, so order decides.
  expect(findCorvaneDeepLink(args)).toBe('mirelo://bucket/a%20b?prefix=%C3%BC');
  expect(findCorvaneDeepLink(args.slice(0, 2))).toBeUndefined();
});
