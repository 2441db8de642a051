/*
 * Pins down the filter that `toSoundRule` gives for each way of writing a rule's scope. A prefix
 * outside the filter moves into it, a lone condition leaves `And`, and several are gathered there,
 * with tags in their given order.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { toSoundRule } from './ruleScope.ts';

type Scope = Pick<LifecycleRule, 'Prefix' | 'Filter'>;
const Status = 'Enabled';
const tag = { Key: 'kind', Value: '' };
const other = { Key: 'done', Value: 'yes' };

test.each<[string, Scope, Scope['Filter']]>([
  ['none', {}, { Prefix: '' }],
  ['an empty filter', { Filter: {} }, {}],
  ['an old prefix', { Prefix: 'old/' }, { Prefix: 'old/' }],
  ['an old prefix and an empty filter', { Prefix: 'old/', Filter: {} }, { Prefix: 'old/' }],
  ['one size in And', { Filter: { And: { ObjectSizeGreaterThan: 0 } } }, { ObjectSizeGreaterThan: 0 }],
  ['one tag in And', { Filter: { And: { Tags: [tag] } } }, { Tag: tag }],
  [
    'a prefix and a tag without And',
    { Filter: { Prefix: 'a/', Tag: tag } },
    { And: { Prefix: 'a/', Tags: [tag] } },
  ],
  [
    'a prefix beside And',
    { Filter: { Prefix: 'a/', And: { Tags: [tag, other] } } },
    { And: { Prefix: 'a/', Tags: [tag, other] } },
  ],
  [
    'all within And',
    { Filter: { And: { Prefix: '', Tags: [other, tag], ObjectSizeLessThan: 5 } } },
    { And: { Prefix: '', Tags: [other, tag], ObjectSizeLessThan: 5 } },
  ],
])('the scope of a rule stays what it is: %s', (_, scope, Filter) => {
  // The whole rule is compared, so a `Prefix` left beside the new `Filter` would fail too.
  expect(toSoundRule({ ID: 'a', Status, ...scope })).toEqual({ ID: 'a', Status, Filter });
});

test('a rule with two prefixes is not taken for one with either', () => {
  // Picking either prefix would let the rule reach objects that the other one leaves out.
  expect(() => toSoundRule({ Status, Prefix: 'a/', Filter: { Prefix: 'b/' } })).toThrow('two different');
});
