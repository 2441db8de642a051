/*
 * Checks both ways through `createFilter`: a filter of the window comes out in one of the three
 * forms of S3, a lone `Prefix`, a lone `Tag` or an `And`, or it is refused with a message for the
 * user.
 */
import { expect, test } from 'vitest';
import { createFilter } from './settingFilter.ts';

const [raw, old] = [
  { key: 'kind', value: 'raw' },
  { key: 'old', value: '' },
];
const [Raw, Old] = [
  { Key: 'kind', Value: 'raw' },
  { Key: 'old', Value: '' },
];

// A blank prefix is kept as it is, since it is not empty. An `And` left with one condition is
// taken apart: a prefix with an empty list of tags becomes a plain `Prefix`.
test.each([
  [{}, { Prefix: '' }],
  [{ prefix: ' ' }, { Prefix: ' ' }],
  [{ tag: raw }, { Tag: Raw }],
  [{ prefix: 'films/', tag: raw }, { And: { Prefix: 'films/', Tags: [Raw] } }],
  [{ prefix: 'films/', and: { tags: [raw, old] } }, { And: { Prefix: 'films/', Tags: [Raw, Old] } }],
  [{ and: { tags: [raw, old] } }, { And: { Tags: [Raw, Old] } }],
  [{ and: { prefix: 'films/', tags: [] } }, { Prefix: 'films/' }],
  [{ and: { tags: [raw] } }, { Tag: Raw }],
])('puts the filter %j into the form that S3 takes', (filter, expected) => {
  expect(createFilter(filter)).toEqual(expected);
});

const unreadable = 'The filter cannot be read, so nothing was saved.';

test.each([
  ['films/', unreadable],
  [{ prefx: 'films/' }, unreadable],
  [{ prefix: null }, unreadable],
  [{ tag: {} }, unreadable],
  [{ and: { tags: ['raw'] } }, unreadable],
  [{ prefix: 'a/', and: { prefix: 'b/' } }, 'A filter can have one prefix only'],
])('refuses %j, which would be for other objects', (filter, message) => {
  expect(() => createFilter(filter as never)).toThrow(
    expect.objectContaining({ code: 'InvalidParameter', message }),
  );
});
