/*
 * Checks how a tiering choice is put into the form of S3: which tiers and days are taken, which
 * message a bad choice gets, and what becomes of the filter.
 */
import { expect, test } from 'vitest';
import { readTieringChoice } from './tieringChoice.ts';

const archive = (days: unknown) => ({ accessTier: 'ARCHIVE_ACCESS', days });
const deepArchive = (days: unknown) => ({ accessTier: 'DEEP_ARCHIVE_ACCESS', days });
/**
 * The cast allows shapes that the type forbids, such as text for `days` or no choice at all.
 */
const read = (choice: unknown) => readTieringChoice(choice as never);

// The days lie on the limits, which belong to the range: 90 and 180 are the fewest for the two
// tiers, and 730 is the most for both.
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
// Rows with two mistakes fix the order of the checks: missing tiers are reported before a bad
// status, and a repeated tier before its single day is found to be too few.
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
])('refuses %j', (choice, message) => {
  expect(() => read(choice)).toThrow(expect.objectContaining({ code: 'ValidationError', message }));
});

test.each([
  [{ prefix: 'films/' }, { Prefix: 'films/' }],
  [{ prefix: '' }, undefined],
  [null, undefined],
])('is for the objects of the filter %j', (filter, Filter) => {
  expect(read({ tierings: [archive(90)], filter }).Filter).toEqual(Filter);
});
