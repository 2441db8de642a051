/*
 * Checks that `cannedAclOf` names a list by its grants alone, and answers nothing when a grant is
 * missing or one too many.
 */
import { expect, test } from 'vitest';
import { type AclGrant, cannedAclOf, publicGroups } from './acl.ts';

const owner = { id: 'ada', displayName: 'Ada' };
const owners: AclGrant = { grantee: { type: 'CanonicalUser', id: 'ada' }, permission: 'FULL_CONTROL' };
const everybodys = (permission: string): AclGrant => ({
  grantee: { type: 'Group', uri: publicGroups.all },
  permission,
});

test('the list of a server that names no owners is known, too', () => {
  // The empty owner id becomes undefined, as the grantee's is, so both sides compare as "undefined
  // FULL_CONTROL".
  const grants: AclGrant[] = [{ grantee: { type: 'CanonicalUser' }, permission: 'FULL_CONTROL' }];
  expect(cannedAclOf({ owner: { id: '' }, grants })).toBe('private');
});

// Three named lists hold just the owner's grant; "private" is the answer because it is declared
// first.
test.each<[string | undefined, AclGrant[]]>([
  ['private', [owners]],
  ['public-read', [everybodys('READ'), { ...owners, grantee: { ...owners.grantee, displayName: 'Ada' } }]],
  ['public-read-write', [owners, everybodys('WRITE'), everybodys('READ')]],
  [undefined, [owners, everybodys('WRITE')]],
  [undefined, [owners, { ...owners, grantee: { type: 'CanonicalUser', id: 'bob' } }]],
  [undefined, [everybodys('READ')]],
  [undefined, []],
])('the usual list %s is known by its grants', (name, grants) => {
  expect(cannedAclOf({ owner, grants })).toBe(name);
});
