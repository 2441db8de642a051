/*
 * Checks how a wanted change becomes whole rule lists, and when it is refused; the first table's
 * titles double as the expected labels.
 */
import { expect, test } from 'vitest';
import { successorOf, toChangeSet } from './ruleChange.ts';

const rule = (id: string, days = 1) => ({ id, expiration: { days } });
const [a, b, nameless] = [rule('a'), rule('b'), { ...rule(''), id: undefined }];
/**
 * Equal to `b` in content but another object with another member order, so only a comparison by
 * content finds it.
 */
const from = { expiration: { days: 1 }, id: 'b' };

// Without an ID the label falls back to the place, counted from 1.
test.each([
  ['Add lifecycle rule c', [a, b], { to: rule('c') }, [a, b, rule('c')]],
  ['Update lifecycle rule b', [a, b], { from, to: rule('b', 2) }, [a, rule('b', 2)]],
  ['Update lifecycle rule c', [b, a], { from, to: rule('c') }, [rule('c'), a]],
  ['Remove lifecycle rule b', [a, b], { from }, [a]],
  ['Remove lifecycle rule 2', [a, nameless], { from: nameless }, [a]],
])('%s', (label, before, change, after) =>
  expect(toChangeSet(before, change)).toEqual({ label, before, after }),
);

test('a rule without an ID is not taken for another one', () => {
  expect(successorOf([a, rule('b', 3)], from)).toEqual(rule('b', 3));
  expect(successorOf([nameless], { expiration: { days: 2 } })).toBeUndefined();
});

// In the first case `from` has 1 day but the list has 3, so no place is found.
test.each([
  ['a rule that was changed', [rule('b', 3)], { from, to: rule('b', 2) }],
  ['a rule that was removed', [a], { from }],
  ['an ID that was taken', [a], { to: rule('a', 2) }],
])('writes nothing over %s', (_name, rules, change) => expect(toChangeSet(rules, change)).toBeUndefined());
