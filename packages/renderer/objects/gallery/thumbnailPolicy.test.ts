/*
 * Checks which listed objects get a thumbnail automatically, after a click or not at all, and what
 * the button then says about the cost. The file kind, the size and the storage class decide
 * together, so each row varies one or more of them. The amounts in the button's text come from the
 * same formatter that the second table tests.
 */
import { expect, test } from 'vitest';
import { formatMegabytes } from './formatMegabytes.ts';
import { describeThumbnailFetchCost, thumbnailLoadPolicy } from './thumbnailPolicy.ts';

const MiB = 1024 ** 2;

// Only the "click" rows carry a label and a title, since only those thumbnails have a button to
// describe.
test.each([
  ['a.png', 4, 'STANDARD', 'auto'],
  ['a/B.JPEG', undefined, undefined, 'auto'],
  [
    'a.png',
    6,
    'STANDARD',
    'click',
    'Click to load',
    'Over 5.0 MB: fetching this thumbnail is a GET of the whole 6.0 MB object plus its data transfer',
  ],
  ['a.png', 11, 'STANDARD', 'none'],
  [
    'a.jpg',
    1,
    'STANDARD_IA',
    'click',
    'Click to load (retrieval fee)',
    'STANDARD_IA: fetching this thumbnail is a GET of the whole 1.0 MB object plus its data transfer, at the STANDARD_IA request price and a $0.01/GB retrieval fee',
  ],
  [
    'a.jpg',
    1,
    'INTELLIGENT_TIERING',
    'click',
    'Click to load',
    'INTELLIGENT_TIERING: fetching this thumbnail is a GET of the whole 1.0 MB object plus its data transfer. Objects in an archive access tier must be restored first',
  ],
  [
    'a.jpg',
    undefined,
    'outposts',
    'click',
    'Click to load',
    'Storage class OUTPOSTS: fetching this thumbnail is a GET of the whole object plus its data transfer',
  ],
  ['a.jpg', 1, 'DEEP_ARCHIVE', 'none'],
  ['a.txt', 1, 'STANDARD', 'none'],
  ['png/', undefined, undefined, 'none'],
])('%s of %s MiB in %s: %s', (key, size, storageClass, policy, label?: string, title?: string) => {
  // An undefined size stays undefined instead of becoming NaN, so the title can leave the amount
  // out.
  const item = { key, isFolder: key.endsWith('/'), size: size && size * MiB, storageClass };
  expect(thumbnailLoadPolicy(item)).toBe(policy);
  if (label) expect(describeThumbnailFetchCost(item)).toEqual({ label, title });
});

// The comma in "1,500 MB" follows the default locale, so that row needs one that groups digits
// this way.
test.each([
  [0, '0 MB'],
  [Number.NaN, '0 MB'],
  [0.05 * MiB, '<0.1 MB'],
  [99.94 * MiB, '99.9 MB'],
  [1500 * MiB, '1,500 MB'],
])('%s bytes are %s', (bytes, text) => expect(formatMegabytes(bytes)).toBe(text));
