/*
 * Checks which statements of a bucket policy count as denying an attempt, and whether they are
 * marked as limited to some users or conditions. Undefined as the last part of a row means that no
 * denial is found.
 */
import { expect, test } from 'vitest';
import { findDenials } from './findDenials.ts';

const attempt = { action: 's3:GetObject', resource: 'arn:aws:s3:::photos/2026/a b.jpg' };
const all = { Effect: 'Deny', Principal: '*', Action: 's3:*', Resource: '*' };

// "s3:get*" must match "s3:GetObject", so letter case does not count, while "s3:GetObjectAcl" must
// not, as patterns cover the whole name.
test.each<[string, object, { isLimited: boolean } | undefined]>([
  ['everything', all, { isLimited: false }],
  ['some actions', { ...all, Action: ['s3:PutObject', 's3:get*'] }, { isLimited: false }],
  ['other actions', { ...all, Action: 's3:GetObjectAcl' }, undefined],
  ['all but some actions', { ...all, Action: undefined, NotAction: 's3:GetObject' }, undefined],
  ['a folder', { ...all, Resource: 'arn:aws:s3:::photos/2026/*' }, { isLimited: false }],
  ['the bucket itself', { ...all, Resource: 'arn:aws:s3:::photos' }, undefined],
  ['all but a folder', { ...all, Resource: undefined, NotResource: '*/2026/*' }, undefined],
  ['one user', { ...all, Principal: { AWS: ['arn:aws:iam:::user/one'] } }, { isLimited: true }],
  ['other networks', { ...all, Condition: { IpAddress: {} } }, { isLimited: true }],
  ['nothing', { ...all, Effect: 'Allow' }, undefined],
])('finds whether a statement denies what was tried: %s', (_, statement, found) => {
  // The statement under test follows one that allows, so having no Sid it is called "number 2".
  const policy = JSON.stringify({ Statement: [{ Effect: 'Allow' }, statement] });
  expect(findDenials(policy, attempt)).toEqual(found ? [{ statement: 'number 2', ...found }] : []);
});
