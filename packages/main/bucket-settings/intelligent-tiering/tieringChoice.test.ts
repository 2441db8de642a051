import { expect, test } from 'vitest';
import { readTieringChoice } from './tieringChoice.ts';

const archive = (days: unknown) => ({ accessTier: 'ARCHIVE_ACCESS', days });
const deepArchive = (days: unknown) => ({ accessTier: 'DEEP_ARCHIVE_ACCESS', days });
const read = (choice: unknown) => readTieringChoice(choice as never);

test.each([
  [archive(90), deepArchive(180)],
  [deepArchive(730), archive(730)],
])('takes %j and %j in their order', (...tierings) => {
  expect(read({ tierings })).toEqual({
    Status: 'Enabled',
    Tierings: tierings.map(({ accessTier, days }) => ({ AccessTier: accessTier, Days: days })),
  });
});

const archiveDays = 'ARCHIVE_ACCESS requires an integer threshold between 90 and 730 days';
const none = 'At least one archive access tier is required';
test.each([
  [undefined, none],
  [{ tierings: [], status: 'enabled' }, none],
  [{ tierings: archive(90) }, none],
  [{ tierings: [archive(89)] }, archiveDays],
  [{ tierings: [archive(731)] }, archiveDays],
  [{ tierings: [archive(90.5)] }, archiveDays],
  [{ tierings: [archive('90')] }, archiveDays],
  [
    { tierings: [archive(90), deepArchive(179)] },
    'DEEP_ARCHIVE_ACCESS requires an integer threshold between 180 and 730 days',
  ],
  [{ tierings: [archive(90), archive(1)] }, 'Duplicate Intelligent-Tiering access tier: ARCHIVE_ACCESS'],
  [{ tierings: [{ accessTier: 'GLACIER' }] }, 'Unsupported Intelligent-Tiering access tier: GLACIER'],
  [{ tierings: [null] }, 'Unsupported Intelligent-Tiering access tier: missing'],
  [{ tierings: [archive(90)], status: 'enabled' }, 'Intelligent-Tiering status must be Enabled or Disabled'],
  [{ tierings: [archive(90)], filter: 'films/' }, 'The filter must be a record'],
  [
    { tierings: [archive(90)], filter: { prefix: 'a/', and: { prefix: 'b/' } } },
    'An Intelligent-Tiering filter can have one prefix only',
  ],
])('refuses %j', (choice, message) => {
  expect(() => read(choice)).toThrow(expect.objectContaining({ code: 'ValidationError', message }));
});

const [raw, old] = [
  { key: 'kind', value: 'raw' },
  { key: 'old', value: '' },
];
const [Raw, Old] = [
  { Key: 'kind', Value: 'raw' },
  { Key: 'old', Value: '' },
];
test.each([
  [{ prefix: 'films/' }, { Prefix: 'films/' }],
  [{ tag: raw }, { Tag: Raw }],
  [{ prefix: 'films/', tag: raw }, { And: { Prefix: 'films/', Tags: [Raw] } }],
  [{ prefix: 'films/', and: { tags: [raw, old] } }, { And: { Prefix: 'films/', Tags: [Raw, Old] } }],
  [{ and: { tags: [raw, old] } }, { And: { Tags: [Raw, Old] } }],
  [{ and: { prefix: 'films/', tags: [] } }, { Prefix: 'films/' }],
  [{ and: { tags: [raw] } }, { Tag: Raw }],
  [{ prefix: '' }, undefined],
  [null, undefined],
])('puts the filter %j into the form that S3 takes', (filter, Filter) => {
  expect(read({ tierings: [archive(90)], filter }).Filter).toEqual(Filter);
});
