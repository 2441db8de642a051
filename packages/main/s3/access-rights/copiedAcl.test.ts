/*
 * Checks, case by case, which request fields toCopiedAcl makes of a source's grants: none, one
 * canned ACL, or a list of grantees for each permission.
 */
import type { Grant } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { toCopiedAcl } from './copiedAcl.ts';

const grant = (Permission: Grant['Permission'], ID?: string): Grant => ({
  Permission,
  Grantee: { Type: 'CanonicalUser', ID },
});
const group = (Permission: Grant['Permission'], name: string): Grant => ({
  Permission,
  Grantee: { Type: 'Group', URI: `http://acs.amazonaws.com/groups/global/${name}` },
});
const ours = grant('FULL_CONTROL', 'owner');

// The WRITE grant of the third case is dropped before counting, so two grants remain and the short
// form still fits. The bucket's owner has FULL_CONTROL, not READ, and so needs the lists.
test.each([
  ['the owner alone', [ours], {}],
  ['nobody that a server names', [grant('FULL_CONTROL')], {}],
  ['everybody', [ours, group('READ', 'AllUsers'), group('WRITE', 'AllUsers')], { ACL: 'public-read' }],
  ['all with an account', [ours, group('READ', 'AuthenticatedUsers')], { ACL: 'authenticated-read' }],
  [
    'the owner of the bucket, who is another one',
    [ours, grant('FULL_CONTROL', 'bucket')],
    { GrantFullControl: 'id="owner", id="bucket"' },
  ],
  [
    'everybody and a friend',
    [ours, group('READ', 'AllUsers'), grant('READ_ACP', 'friend'), grant('WRITE_ACP', 'friend')],
    {
      GrantFullControl: 'id="owner"',
      GrantRead: 'uri="http://acs.amazonaws.com/groups/global/AllUsers"',
      GrantReadACP: 'id="friend"',
      GrantWriteACP: 'id="friend"',
    },
  ],
])('gives a copy the rights of %s', (_, grants, acl) => {
  // toEqual passes over fields that are undefined, such as GrantRead where nobody has that right.
  expect(toCopiedAcl({ ID: 'owner' }, grants)).toEqual(acl);
});
