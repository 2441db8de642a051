/*
 * Checks how rules from the window become the rules that S3 is sent, without any server. The tests
 * cover the priorities, which are unique and worked out where none is given, the refusals, rules
 * of the old form, and the defaults, bucket ARNs and filters of new ones.
 */
import type { ReplicationRule as S3Rule } from '@aws-sdk/client-s3';
import type { NewReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { expect, test } from 'vitest';
import { buildReplicationRules } from './buildReplicationRules.ts';

const newRule = (fields: Partial<NewReplicationRule> = {}): NewReplicationRule => ({
  destination: { bucket: 'copies' },
  ...fields,
});
const build = (...rules: Parameters<typeof buildReplicationRules>[0]) => buildReplicationRules(rules, 'aws');
/**
 * Gives the priorities back in the order of the rules, not sorted by rank.
 */
const ranks = (...priorities: (number | undefined)[]) =>
  build(...priorities.map((priority) => newRule({ priority }))).map(({ Priority }) => Priority);
const refusal = (message: string) => expect.objectContaining({ code: 'InvalidParameter', message });

// A higher number wins. With 10 and 20 taken, a new rule gets 9. With 5 and 1 taken, two new ones
// need two places below 1, where there is just 0: the others move up by one to 6 and 2, and the
// new ones get 1 and 0. Where the highest is already 2147483647, nothing can move up, and the
// rules are numbered afresh from 0 in their old order.
test.each([
  ['the first of new rules ranks highest', [undefined, undefined, undefined], [3, 2, 1]],
  ['new rules rank below all others', [undefined, 10, 20], [9, 10, 20]],
  ['the others make room where there is none below', [5, undefined, 1, undefined], [6, 1, 2, 0]],
  ['the others move together where there is none above', [2147483647, 0, undefined], [2, 1, 0]],
  ['priorities that are given stay', [2147483647, 0], [2147483647, 0]],
])('%s', (_, given, expected) => {
  expect(ranks(...given)).toEqual(expected);
});

// One below the range, a fraction, one above it, and a value that is no number.
test.each([-1, 1.5, 2147483648, 'high' as never])('the priority %s is refused', (priority) => {
  const message = `Replication rule priority must be a whole number from 0 to 2147483647 (got ${priority}).`;
  expect(() => ranks(priority)).toThrow(refusal(message));
});

test('rules with the same priority, without a destination, or none at all are refused', () => {
  expect(() => ranks(4, 5, 4)).toThrow(
    refusal('Two replication rules use priority 4. Give each rule a different priority.'),
  );
  // A name of nothing but spaces counts as missing.
  expect(() => build(newRule({ destination: { bucket: ' ' } }))).toThrow(
    refusal('Each replication rule needs a destination bucket.'),
  );
  expect(() => build()).toThrow(refusal('At least one replication rule is required.'));
});

test('a rule of the old form does the same in the new one, below those that had a priority', () => {
  const Destination = { Bucket: 'arn:aws:s3:::copies' };
  // The old form has its prefix at the top and neither a filter nor a priority.
  const old: S3Rule = { ID: 'logs', Prefix: 'logs/', Status: 'Enabled', Destination };
  // Ranks one below the 7 of the other rule. Delete markers stay enabled, because S3 replicates
  // them for rules of the old form, while a new rule has to say so.
  expect(build({ raw: old }, newRule({ priority: 7 }))[0]).toEqual({
    ID: 'logs',
    Status: 'Enabled',
    Priority: 6,
    Filter: { Prefix: 'logs/' },
    Destination,
    DeleteMarkerReplication: { Status: 'Enabled' },
  });
});

test('a new rule says all that S3 wants to know', () => {
  const cn = 'arn:aws-cn:s3:::copies';
  // The name is trimmed and made an ARN in the partition that is passed in.
  expect(buildReplicationRules([newRule({ destination: { bucket: ' copies\n' } })], 'aws-cn')).toEqual([
    {
      Status: 'Enabled',
      Priority: 1,
      Filter: { Prefix: '' },
      Destination: { Bucket: cn },
      DeleteMarkerReplication: { Status: 'Disabled' },
    },
  ]);
  // Priority 0 must not be taken for a missing one. The destination is already an ARN and stays as
  // it is, although `build` passes another partition.
  const whole = newRule({
    id: 'films',
    status: 'Disabled',
    priority: 0,
    destination: { bucket: cn, account: '111122223333', storageClass: 'GLACIER_IR' },
    deleteMarkerReplication: { status: 'Enabled' },
  });
  expect(build(whole)).toEqual([
    {
      ID: 'films',
      Status: 'Disabled',
      Priority: 0,
      Filter: { Prefix: '' },
      Destination: { Bucket: cn, Account: '111122223333', StorageClass: 'GLACIER_IR' },
      DeleteMarkerReplication: { Status: 'Enabled' },
    },
  ]);
});

test('a new rule is for the objects of its filter, or under its prefix', () => {
  // The empty prefix is a default for rules without a filter: the one with a tag gets no prefix
  // beside it.
  const rules = [newRule({ prefix: 'films/' }), newRule({ filter: { tag: { key: 'kind', value: 'raw' } } })];
  expect(build(...rules).map(({ Filter }) => Filter)).toEqual([
    { Prefix: 'films/' },
    { Tag: { Key: 'kind', Value: 'raw' } },
  ]);
});
