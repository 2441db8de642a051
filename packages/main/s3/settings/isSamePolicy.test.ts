/*
 * Holds variants of one policy, built from `read` and `deny`, against it: some only worded
 * differently, others different in meaning. The last test takes texts in which plain parsing would
 * hide a difference.
 */
import { expect, test } from 'vitest';
import { isSamePolicy } from './isSamePolicy.ts';

const account = '123456789012';
const root = `arn:aws:iam::${account}:root`;
const ann = `arn:aws:iam::${account}:user/ann`;
const read = {
  Effect: 'Allow',
  Principal: { AWS: [account, ann] },
  Action: ['s3:GetObject', 's3:ListBucket'],
  Resource: ['arn:aws:s3:::photos'],
  Condition: { Bool: { 'aws:SecureTransport': true }, StringEquals: { 'aws:PrincipalArn': root } },
};
const deny = { Effect: 'Deny', Principal: '*', Action: 's3:*', Resource: 'arn:aws:s3:::photos/*' };
const textOf = (Statement: unknown) => JSON.stringify({ Version: '2012-10-17', Statement });
const policy = textOf([read, deny]);

test('a policy is known again in the words of S3', () => {
  // Under `AWS`, the root ARN is cut to its 12 digits and so equals `account`; after sorting, both
  // lists are the same. The flag `true` equals the text 'true'.
  const theirs = {
    Condition: { StringEquals: { 'aws:PrincipalArn': [root] }, Bool: { 'aws:SecureTransport': 'true' } },
    Resource: 'arn:aws:s3:::photos',
    Action: ['s3:ListBucket', 's3:GetObject'],
    Principal: { AWS: [ann, root] },
    Effect: 'Allow',
  };
  expect(isSamePolicy(policy, `\n${textOf([theirs, deny])}`)).toBe(true);
  expect(isSamePolicy(textOf([read]), textOf(theirs))).toBe(true);
  expect(isSamePolicy(null, '')).toBe(true);
});

// The order of statements counts, though that of actions does not. The last case puts the account
// for the root ARN in a condition, where the two stay different.
test.each([
  null,
  '{"Version":',
  textOf([deny, read]),
  textOf([read]),
  textOf([read, { ...deny, Sid: 'Deny' }]),
  textOf([{ ...read, Principal: { AWS: [account] } }, deny]),
  textOf([{ ...read, Condition: { Bool: read.Condition.Bool } }, deny]),
  textOf([
    { ...read, Condition: { ...read.Condition, StringEquals: { 'aws:PrincipalArn': account } } },
    deny,
  ]),
])('%s is another policy', (other) => {
  expect(isSamePolicy(policy, other)).toBe(false);
});

test('what a policy says twice or with many digits counts as it stands there', () => {
  // `JSON.parse` would keep only the last `a`, 3, and make all three equal. It would also round
  // the two long numbers below to the same value.
  const [first, second, reworded] = ['{"a": 1, "a": 3}', '{"a": 2, "a": 3}', '{"a":1,\n"a":3}'];
  expect(isSamePolicy(first!, second!)).toBe(false);
  expect(isSamePolicy(first!, reworded!)).toBe(true);
  expect(isSamePolicy('[12345678901234567890]', '[12345678901234567891]')).toBe(false);
});
