/*
 * Checks the IAM policy templates through the JSON they produce: which resources and conditions a
 * scope leads to, and which scopes are refused. The helpers find a template by its id and parse
 * its text, so the tests don't depend on layout or on the order of the list.
 */
import { expect, test } from 'vitest';
import { iamPolicyTemplates } from './iamPolicyTemplates.ts';

const scoped = iamPolicyTemplates.filter(({ supportsPrefix }) => supportsPrefix);
const text = (id: string, prefix: string, bucketName = 'photos') =>
  iamPolicyTemplates.find((each) => each.id === id)!.template({ bucketName, prefix });
const statements = (id: string, prefix: string) => JSON.parse(text(id, prefix)).Statement;

test('keeps what is granted to the bucket and the prefix', () => {
  const Action = ['s3:GetObject', 's3:GetObjectVersion'];
  const list = { Effect: 'Allow', Action: 's3:ListBucket', Resource: 'arn:aws:s3:::photos' };
  const Condition = { StringLike: { 's3:prefix': 'my docs/*' } };
  expect(statements('s3-read-only', '')).toEqual([
    { Effect: 'Allow', Action, Resource: 'arn:aws:s3:::photos/*' },
    list,
  ]);
  expect(statements('s3-read-only', 'my docs/')).toEqual([
    { Effect: 'Allow', Action, Resource: 'arn:aws:s3:::photos/my docs/*' },
    { ...list, Condition },
  ]);
  // toMatchObject ignores extra properties, so the Sid of each statement needn't be repeated here.
  expect(statements('s3-list-only', 'my docs/')).toMatchObject([
    { Action: 's3:ListAllMyBuckets', Resource: '*' },
    { Action: 's3:GetBucketLocation', Resource: 'arn:aws:s3:::photos' },
    { ...list, Condition },
  ]);
  expect(statements('s3-delete-deny', '')).toEqual([
    {
      Effect: 'Deny',
      Action: ['s3:DeleteObject', 's3:DeleteObjectVersion'],
      Resource: 'arn:aws:s3:::photos/*',
    },
  ]);
});

test.each(scoped)('$name takes only a literal prefix and bucket', ({ id }) => {
  // The bucket's name is bad as well, which pins down that the prefix is checked first and its
  // message wins.
  for (const prefix of ['*', 'a?', '${aws:username}/', 'a\n'])
    expect(() => text(id, prefix, '*')).toThrow('Prefix must be literal');
  // The prefix is valid here, so the error can only come from the bucket's name.
  for (const bucketName of ['*', 'a b', 'a/b', '${a}'])
    expect(() => text(id, 'docs/', bucketName)).toThrow('Select a literal bucket name.');
});

test('asks for the prefix that is to be granted', () => {
  // An empty prefix is refused before the bucket's name is looked at.
  expect(() => text('s3-prefix-access', '', '*')).toThrow('Enter the prefix to grant access to');
});
