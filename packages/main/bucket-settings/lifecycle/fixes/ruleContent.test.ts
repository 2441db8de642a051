/*
 * Checks which differences make two rules count as different, and how an old prefix becomes a
 * filter. Ids, the order of members and members without a value must not matter; status,
 * conditions, actions and unknown members must.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { isLegacyPrefixRule, ruleContentKey, toFilterForm } from './ruleContent.ts';

/**
 * Has neither filter nor prefix, so it stands for a rule on the whole bucket.
 */
const expiring: LifecycleRule = { Status: 'Enabled', Expiration: { Days: 30 } };
const logs: LifecycleRule = { ...expiring, Filter: { Prefix: 'logs/' } };

// A row names the difference, then gives two rules and whether their keys are equal.
it.each<[string, LifecycleRule, LifecycleRule, boolean]>([
  ['another id', { ...logs, ID: 'one' }, { ...logs, ID: 'other' }, true],
  ['an old prefix', { ...expiring, Prefix: 'logs/' }, logs, true],
  ['an old prefix beside an empty filter', { ...expiring, Prefix: 'logs/', Filter: {} }, logs, true],
  ['no filter', expiring, { ...expiring, Filter: { Prefix: '' } }, true],
  ['a filter whose members have no value', { ...expiring, Filter: { Prefix: undefined } }, expiring, true],
  [
    'members in another order',
    { Filter: { Prefix: 'logs/' }, Expiration: { Days: 30 }, Status: 'Enabled' },
    logs,
    true,
  ],
  ['another status', { ...logs, Status: 'Disabled' }, logs, false],
  ['another prefix', { ...logs, Filter: { Prefix: 'log' } }, logs, false],
  [
    'a further condition',
    { ...logs, Filter: { And: { Prefix: 'logs/', ObjectSizeLessThan: 9 } } },
    logs,
    false,
  ],
  ['another action', { ...logs, Expiration: { Date: new Date(0) } }, logs, false],
  ['a member that is not known yet', { ...logs, ...{ NotKnownYet: 1 } }, logs, false],
])('compares what rules do: %s', (_difference, one, other, isSame) => {
  expect(ruleContentKey(one) === ruleContentKey(other)).toBe(isSame);
});

// Where undefined is expected, the rule is not of the old form and must come back as it is. An
// empty old prefix is still one, as it is a string.
it.each<[LifecycleRule, LifecycleRule | undefined]>([
  [{ ...expiring, Prefix: 'logs/' }, logs],
  [
    { ...expiring, Prefix: '', Filter: {} },
    { ...expiring, Filter: { Prefix: '' } },
  ],
  [expiring, undefined],
  [logs, undefined],
])('puts an old prefix into a filter: %j', (rule, rewritten) => {
  expect(isLegacyPrefixRule(rule)).toBe(Boolean(rewritten));
  // The strict comparison also fails if Prefix stays behind as undefined.
  expect(toFilterForm(rule)).toStrictEqual(rewritten ?? rule);
});
