/*
 * Pins down which rules from the window `readRules` refuses, what it drops silently, and how
 * `toWindowRule` turns S3's form back. The refusals matter most: a condition lost on the way would
 * widen what a rule deletes.
 */
import { expect, test } from 'vitest';
import { readRules, toWindowRule } from './ruleForms.ts';

const expiration = { days: 30 };

// An undefined size is dropped, yet its key shows that the filter had a condition, so the then
// empty filter is refused. A filter sent as `{}` would pass.
test.each<[string, unknown]>([
  ['an emptied size', { filter: { objectSizeGreaterThan: Number.NaN } }],
  ['a size without a value', { filter: { objectSizeGreaterThan: undefined } }],
  ['a number as text', { expiration: { days: '30' } }],
  ['half a byte', { filter: { objectSizeLessThan: 0.5 } }],
  ['conditions that are none', { filter: { and: { tags: [] } } }],
  ['no conditions', { filter: { and: {} } }],
  ['a day that does not exist', { expiration: { date: '2030-13-01T00:00:00.000Z' } }],
  ['a day that the month does not have', { expiration: { date: '2030-02-30' } }],
  ['a date that would be long gone', { expiration: { date: '5' } }],
  ['a member that S3 does not have', { filter: { suffix: '.log' } }],
  ['a member of every record', { filter: { constructor: 'x' } }],
  ['another status', { status: 'enabled' }],
  ['a list in place of a record', { filter: ['logs/'] }],
])('%s is refused, as the rule would be for more than it should', (_, wrong) => {
  // The sound rule comes first so that the message has to name rule 2, which is index 1 counted
  // from one.
  const rules = [{ expiration }, { expiration, ...(wrong as object) }];
  expect(() => readRules(rules)).toThrow(
    expect.objectContaining({
      code: 'InvalidParameter',
      message: expect.stringMatching(/^Lifecycle rule 2.* cannot be read, so nothing was saved\.$/),
    }),
  );
});

test.each([undefined, {}, [null], ['logs/']])('%j are no rules', (sent) => {
  expect(() => readRules(sent)).toThrow(expect.objectContaining({ code: 'InvalidParameter' }));
});

test('what the window sends without a value is left out', () => {
  const sent = {
    id: '',
    filter: { and: { prefix: undefined, tags: [], objectSizeLessThan: 0 } },
    expiration,
  };
  // The empty id and the empty lists vanish and a missing status becomes `Enabled`, but the size 0
  // stays, since only undefined and empty lists count as not given.
  expect(readRules([{ ...sent, transitions: [], noncurrentVersionExpiration: undefined }])).toEqual([
    { Status: 'Enabled', Filter: { And: { ObjectSizeLessThan: 0 } }, Expiration: { Days: 30 } },
  ]);
});

test('a date of S3 becomes a text, and a rule has both lists of transitions', () => {
  // With no `Filter`, the rule skips `toSoundRule`, so its prefix stays at the top level.
  const Transitions = [{ Date: new Date('2030-01-01'), StorageClass: 'GLACIER' as const }];
  expect(toWindowRule({ ID: 'old', Status: 'Disabled', Prefix: 'old/', Transitions })).toEqual({
    id: 'old',
    status: 'Disabled',
    prefix: 'old/',
    transitions: [{ date: '2030-01-01T00:00:00.000Z', storageClass: 'GLACIER' }],
    noncurrentVersionTransitions: [],
  });
});
