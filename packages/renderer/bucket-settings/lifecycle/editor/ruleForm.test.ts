/*
 * Tests the way from a rule to a form and back, together with the checks in between. The first
 * table takes saved rules through the form and expects them to come out the same, while the second
 * builds filters from forms. After them come the templates, and then forms with faults. `toEqual`
 * passes over members that are undefined, so the expected rules can leave out what `toRule` sets
 * to undefined.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { expect, test } from 'vitest';
import { lifecycleTemplates } from '../lifecycleTemplates.ts';
import { findRuleFaults } from './ruleFaults.ts';
import { emptyRuleForm, type RuleForm, toRule, toRuleForm } from './ruleForm.ts';

/**
 * An action for rules that are here for their filter; without one they would have a fault at
 * "rule".
 */
const expires = { expiration: { days: 1 } };
/** What each rule has that was read. */
const read: LifecycleRule = { status: 'Enabled', transitions: [], noncurrentVersionTransitions: [] };
const date = '2030-01-01T00:00:00.000Z';

// `saved` is given only where the rule comes back in another shape, as when an old `prefix` moves
// into the filter. Otherwise the rule has to come back as it was.
test.each<[name: string, rule: LifecycleRule, saved?: LifecycleRule]>([
  [
    'everything at once',
    {
      id: 'archive',
      status: 'Enabled',
      filter: {
        and: {
          prefix: 'films/',
          tags: [
            { key: 'kind', value: 'raw' },
            { key: 'done', value: '' },
          ],
          objectSizeGreaterThan: 1024,
          objectSizeLessThan: 5_000_000_000,
        },
      },
      transitions: [
        { days: 30, storageClass: 'STANDARD_IA' },
        { days: 90, storageClass: 'DEEP_ARCHIVE' },
      ],
      noncurrentVersionTransitions: [
        { noncurrentDays: 30, newerNoncurrentVersions: 3, storageClass: 'GLACIER' },
      ],
      noncurrentVersionExpiration: { noncurrentDays: 365, newerNoncurrentVersions: 5 },
    },
  ],
  [
    'a prefix without a filter',
    { id: 'old', status: 'Disabled', prefix: 'old/', expiration: { date } },
    { id: 'old', status: 'Disabled', filter: { prefix: 'old/' }, expiration: { date } },
  ],
  [
    'the whole bucket',
    {
      id: 'halves',
      status: 'Enabled',
      filter: { prefix: '' },
      expiration: { expiredObjectDeleteMarker: true },
      abortIncompleteMultipartUpload: { daysAfterInitiation: 7 },
    },
  ],
  ['an empty filter', { id: 'all', filter: {}, ...expires }],
  ['one tag without a value', { id: 'tag', filter: { tag: { key: 'delete', value: '' } }, ...expires }],
  ['dates', { id: 'dated', filter: { prefix: 'a' }, transitions: [{ date, storageClass: 'GLACIER' }] }],
  [
    'what only compatible servers know',
    {
      id: 'odd',
      filter: { objectSizeLessThan: 0 },
      transitions: [{ days: 0, storageClass: 'COLD_TIER' }],
      expiration: { days: 9, expiredObjectDeleteMarker: false },
      noncurrentVersionExpiration: { newerNoncurrentVersions: 5 },
      ...{ unknown: { to: 'this editor' } },
    },
  ],
])('keeps %s', (_name, rule, saved = rule) => {
  // The rule's own members come last, so they win over the empty lists and the status in `read`.
  const edited = { ...read, ...rule };
  const form = toRuleForm(edited);
  // The rule is among those of the bucket, but it is also the edited one, so its own ID does not
  // count as taken.
  expect(findRuleFaults(form, [edited], edited)).toEqual({});
  // Nothing was touched, so even what the form cannot show has to come through, such as `unknown`
  // or a marker set to false.
  expect(toRule(form, edited)).toEqual({ ...read, ...saved });

  // A change to two fields must leave all the others alone. Where the rule aborts uploads after 7
  // days already, the 3 take their place.
  expect(toRule({ ...form, id: 'other', abortDays: '3' }, edited)).toEqual({
    ...read,
    ...saved,
    id: 'other',
    abortIncompleteMultipartUpload: { daysAfterInitiation: 3 },
  });
});

const tag = { key: 'a', value: '' };

// Without a condition the filter is an empty prefix, one condition stands alone, and several go
// into `and`. A size of "0" is a condition too, and the blank in the value " c" stays.
test.each<[Partial<RuleForm>, LifecycleRule['filter']]>([
  [{}, { prefix: '' }],
  [{ prefix: 'a/' }, { prefix: 'a/' }],
  [{ tags: [tag] }, { tag }],
  [{ minSize: '1' }, { objectSizeGreaterThan: 1 }],
  [{ prefix: 'a/', tags: [tag] }, { and: { prefix: 'a/', tags: [tag] } }],
  [{ tags: [tag, { key: 'b', value: ' c' }] }, { and: { tags: [tag, { key: 'b', value: ' c' }] } }],
  [{ minSize: '0', maxSize: '9' }, { and: { objectSizeGreaterThan: 0, objectSizeLessThan: 9 } }],
])('%j is for %j', (filled, filter) =>
  expect(toRule({ ...emptyRuleForm, ...filled }).filter).toEqual(filter),
);

// The whole list is compared, so a change to a template has to be made here too.
test('makes rules of the templates', () => {
  const rules = lifecycleTemplates.map(({ values }) => {
    // Templates give only some of the fields, and the empty form supplies the rest.
    const form = { ...emptyRuleForm, ...values };
    expect(findRuleFaults(form, [])).toEqual({});
    // No template sets a filter or a status, so these are left out of the comparison.
    const { filter: _, status: __, ...rule } = toRule(form);
    return rule;
  });
  expect(rules).toEqual([
    { id: 'abort-incomplete-multipart', abortIncompleteMultipartUpload: { daysAfterInitiation: 7 } },
    {
      id: 'cold-data-tiering',
      transitions: [
        { days: 30, storageClass: 'STANDARD_IA' },
        { days: 90, storageClass: 'GLACIER' },
      ],
    },
    {
      id: 'deep-archive-expire',
      transitions: [{ days: 30, storageClass: 'DEEP_ARCHIVE' }],
      expiration: { days: 2555 },
    },
    {
      id: 'version-housekeeping',
      expiration: { expiredObjectDeleteMarker: true },
      noncurrentVersionExpiration: { noncurrentDays: 30 },
    },
    {
      id: 'full-housekeeping',
      expiration: { expiredObjectDeleteMarker: true },
      noncurrentVersionExpiration: { noncurrentDays: 90 },
      abortIncompleteMultipartUpload: { daysAfterInitiation: 7 },
    },
  ]);
});

/**
 * A row without faults, which the cases below spoil one field at a time.
 */
const transition = { storageClass: 'GLACIER', days: '1' };

// The names stand in the order in which `findRuleFaults` sets them, since the arrays are compared
// in order.
test.each<[Partial<RuleForm>, faults: string[]]>([
  [{ id: ' ' }, ['id']],
  [{ id: ' taken ' }, ['id']],
  [{ tags: [tag, { key: '', value: '' }, { key: ' ', value: 'a' }] }, ['tags.1', 'tags.2']],
  [{ minSize: '1.5', maxSize: '1e3', versionKeep: '-1' }, ['minSize', 'maxSize', 'versionKeep']],
  [{ transitions: [transition, { ...transition, days: '' }] }, ['transitions.1.days']],
  [{ transitions: [{ ...transition, date: '' }] }, ['transitions.0.date']],
  [
    { versionTransitions: [{ storageClass: 'GLACIER', days: '', keep: 'a' }] },
    ['versionTransitions.0.days', 'versionTransitions.0.keep'],
  ],
  [{ versionKeep: '3' }, ['versionDays']],
  [{ removesMarkers: true }, ['removesMarkers']],
  [{ expireDate: date }, ['expireDays']],
  [{ expireDays: '0' }, ['rule']],
])('%j has faults at %j', (filled, faults) => {
  // By itself this form has no faults: it has a free ID and one action. That action is also what
  // `removesMarkers` and `expireDate` collide with, and "0" takes it away.
  const form = { ...emptyRuleForm, id: 'new', expireDays: '1', ...filled };
  // The rule "taken" is what the ID " taken " meets once its blanks are trimmed.
  expect(Object.keys(findRuleFaults(form, [{ id: 'taken' }]))).toEqual(faults);
});
