/*
 * Checks which rule and which warnings each kind of fix brings, when nothing is added, what
 * becomes of ids and old prefixes, and where the limit of rules lies. Whole results are compared
 * with toStrictEqual, which also tells a missing member from an undefined one.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import type { LifecycleFix } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import { expect, it } from 'vitest';
import { LifecycleFixError } from './lifecycleFixError.ts';
import { mergeLifecycleFix } from './mergeLifecycleFix.ts';

const abortId = 'corvane-money-leaks-abort-incomplete-multipart';
const abortUploads: LifecycleFix = { kind: 'abort-mpu', days: 7 };
const abortAction = { AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 } };
const wholeBucket = { Status: 'Enabled', Filter: { Prefix: '' } } as const;
/**
 * Each id gives a prefix of its own, and the action is an expiration, so none of these does the
 * same as the fix for unfinished uploads.
 */
const expiring = (id: string, more?: Partial<LifecycleRule>): LifecycleRule => ({
  ID: id,
  Status: 'Enabled',
  Filter: { Prefix: `${id}/` },
  Expiration: { Days: 30 },
  ...more,
});
const expiringRules = (count: number) => Array.from({ length: count }, (_, index) => expiring(`${index}`));

// A row holds a fix, the rule that it must add and the warnings that come with it. The log
// expirations go through three cases of a prefix: with a slash at its end, empty, and without the
// slash.
it.each<[LifecycleFix, LifecycleRule, string[]]>([
  [abortUploads, { ID: abortId, ...wholeBucket, ...abortAction }, []],
  [
    { kind: 'noncurrent-expiration', noncurrentDays: 30, newerNoncurrentVersions: 3 },
    {
      ID: 'corvane-money-leaks-noncurrent-expiration',
      ...wholeBucket,
      NoncurrentVersionExpiration: { NoncurrentDays: 30, NewerNoncurrentVersions: 3 },
    },
    [],
  ],
  [
    { kind: 'expired-delete-markers' },
    {
      ID: 'corvane-money-leaks-expired-delete-markers',
      ...wholeBucket,
      Expiration: { ExpiredObjectDeleteMarker: true },
    },
    [],
  ],
  [
    { kind: 'transition', days: 0, storageClass: 'INTELLIGENT_TIERING' },
    {
      ID: 'corvane-money-leaks-transition-intelligent-tiering',
      ...wholeBucket,
      Transitions: [{ Days: 0, StorageClass: 'INTELLIGENT_TIERING' }],
    },
    [],
  ],
  [
    { kind: 'transition', days: 30, storageClass: 'STANDARD_IA' },
    {
      ID: 'corvane-money-leaks-transition-standard-ia',
      ...wholeBucket,
      Transitions: [{ Days: 30, StorageClass: 'STANDARD_IA' }],
    },
    [
      'STANDARD_IA bills a 30-day minimum duration and per-GB retrieval; objects under 128 KB are not transitioned by default.',
    ],
  ],
  [
    { kind: 'log-expiration', days: 90, prefix: 'logs/', noncurrentDays: 7 },
    {
      ID: 'corvane-money-leaks-log-expiration',
      Status: 'Enabled',
      Filter: { Prefix: 'logs/' },
      Expiration: { Days: 90 },
      NoncurrentVersionExpiration: { NoncurrentDays: 7 },
    },
    [],
  ],
  [
    { kind: 'log-expiration', days: 90, prefix: '' },
    { ID: 'corvane-money-leaks-log-expiration', ...wholeBucket, Expiration: { Days: 90 } },
    [
      'This expiration rule has no prefix: every current object in the bucket expires after the chosen number of days. Apply it only to a bucket that holds nothing but logs.',
    ],
  ],
  [
    { kind: 'log-expiration', days: 90, prefix: 'log' },
    {
      ID: 'corvane-money-leaks-log-expiration',
      Status: 'Enabled',
      Filter: { Prefix: 'log' },
      Expiration: { Days: 90 },
    },
    [
      'The prefix "log" does not end with "/". The rule expires everything whose name begins with it, also in other folders, such as "login/". Make sure that there are only logs.',
    ],
  ],
])('adds the rule of %j after all others', (fix, added, warnings) => {
  // The second rule has a member that the SDK's type does not have. It must come through the merge
  // untouched, as the rules are written back from this list.
  const existing = [expiring('one'), { ...expiring('two'), NotKnownYet: 1 }];
  expect(mergeLifecycleFix(existing, fix)).toStrictEqual({
    rules: [...existing, added],
    added,
    noop: false,
    ruleId: added.ID,
    idCollision: false,
    warnings,
  });
});

// The second row has neither an id nor a filter. It still does the same as the fix, since ids do
// not count and an empty old prefix means the same as an empty filter prefix. The placeholder then
// takes the place of the id.
it.each<[string, LifecycleRule]>([
  ['mine', { ID: 'mine', ...wholeBucket, ...abortAction }],
  ['(unnamed rule)', { Status: 'Enabled', Prefix: '', ...abortAction }],
])('changes nothing where an enabled rule does the same: %s', (ruleId, same) => {
  // Together 1,000 rules. The search for an equal rule comes before the limit, so a full bucket
  // gets an answer here and no error. The old prefix of the first rule is not rewritten either, as
  // nothing is to be written.
  const existing = [expiring('old', { Filter: undefined, Prefix: 'old/' }), same, ...expiringRules(998)];
  expect(mergeLifecycleFix(existing, abortUploads)).toStrictEqual({
    rules: existing,
    noop: true,
    ruleId,
    idCollision: false,
    warnings: ['An enabled rule with exactly these settings already exists; nothing will change.'],
  });
});

it('leaves a disabled rule as it is, and takes the next free id', () => {
  // The first rule has the wanted id and the same action, but being disabled it does not count as
  // doing the same. The second has taken the next id, so the search must go on to "-3".
  const existing = [
    { ID: abortId, ...wholeBucket, ...abortAction, Status: 'Disabled' as const },
    expiring(`${abortId}-2`),
  ];
  const { rules, ruleId, idCollision, warnings } = mergeLifecycleFix(existing, abortUploads);
  expect(rules).toStrictEqual([...existing, { ID: `${abortId}-3`, ...wholeBucket, ...abortAction }]);
  expect({ ruleId, idCollision, warnings }).toEqual({
    ruleId: `${abortId}-3`,
    idCollision: true,
    warnings: [
      `A different rule already uses the ID "${abortId}". It is left unchanged and the new rule is named "${abortId}-3".`,
    ],
  });
});

it('rewrites old prefixes, and names five of their rules', () => {
  // Seven rules, the third without an id: enough to see the placeholder among the five names, and
  // the ellipsis for the last two.
  const ids = ['a', 'b', undefined, 'd', 'e', 'f', 'g'];
  const old = ids.map((ID) => ({ ID, Status: 'Enabled' as const, Prefix: 'logs/', Expiration: { Days: 9 } }));
  // Has no prefix, but a filter with a member, so it is not of the old form: it stays as it is and
  // is not counted among the seven.
  const sized = expiring('sized', { Filter: { ObjectSizeGreaterThan: 9 } });
  const { rules, warnings } = mergeLifecycleFix([sized, ...old], abortUploads);
  // The last rule, left out here, is the one that the fix adds.
  expect(rules.slice(0, -1)).toStrictEqual([
    sized,
    ...ids.map((ID) => ({
      ID,
      Status: 'Enabled',
      Filter: { Prefix: 'logs/' },
      Expiration: { Days: 9 },
    })),
  ]);
  expect(warnings).toEqual([
    '7 existing rules use the deprecated rule-level Prefix ("a", "b", (unnamed rule), "d", "e", …). So the configuration uses one rule format, Corvane rewrites it as an equivalent Filter prefix — same objects, same actions — as shown in the diff.',
  ]);
  expect(mergeLifecycleFix(old.slice(0, 1), abortUploads).warnings).toEqual([
    expect.stringMatching(/^1 existing rule uses the deprecated rule-level Prefix \("a"\)\. So /),
  ]);
});

it('adds no more rules than AWS allows', () => {
  // 999 rules and the new one make exactly the maximum; with 1,000 there is no room left.
  expect(mergeLifecycleFix(expiringRules(999), abortUploads).rules).toHaveLength(1000);
  expect(() => mergeLifecycleFix(expiringRules(1000), abortUploads)).toThrow(
    new LifecycleFixError(
      'RuleLimitExceeded',
      'This bucket already has 1,000 lifecycle rules (the AWS maximum). Remove one before adding another.',
    ),
  );
});
