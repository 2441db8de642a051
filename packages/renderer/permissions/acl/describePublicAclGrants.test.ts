/*
 * Checks which ACLs count as public, first by canned name and then by single grants. An empty list
 * means that no stranger gets in.
 */
import { type AclGrantee, logDeliveryGroup, publicGroups } from '@corvane/bridge/permissions/acl.ts';
import { expect, test } from 'vitest';
import { describePublicAclGrants } from './describePublicAclGrants.ts';

const everybody = 'Anyone on the internet (All Users)';
const signedIn = 'Anyone with an AWS account (Authenticated Users), including outside your organization';

test.each([
  ['private', []],
  ['log-delivery-write', []],
  ['public-read', [everybody]],
  ['public-read-write', [everybody]],
  ['authenticated-read', [signedIn]],
])('"%s" lets in %j', (cannedAcl, audiences) => {
  expect(describePublicAclGrants({ cannedAcl })).toEqual(audiences);
});

test('grants let in the groups of strangers, whatever they allow, and each is named once', () => {
  const grants = (...grantees: AclGrantee[]) =>
    grantees.flatMap((grantee) => ['READ_ACP', 'WRITE'].map((permission) => ({ grantee, permission })));
  const group = (uri: string) => ({ type: 'Group', uri }) as const;
  // The second grantee carries the URI of a public group as its id, yet does not count, because
  // only grantees of type Group are looked up.
  const known = [group(logDeliveryGroup), { type: 'CanonicalUser', id: publicGroups.all } as const];
  expect(describePublicAclGrants({ grants: grants(...known) })).toEqual([]);
  // The padded URI still matches, since it is trimmed first. Four public grants give two texts, in
  // order of first appearance.
  const all = grants(...known, group(publicGroups.signedIn), group(` ${publicGroups.all}\n`));
  expect(describePublicAclGrants({ grants: all })).toEqual([signedIn, everybody]);
});
