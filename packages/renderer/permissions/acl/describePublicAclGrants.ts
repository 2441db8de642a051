import { type AclChoice, publicGroups } from '@corvane/bridge/permissions/acl.ts';

const audiences = {
  [publicGroups.all]: 'Anyone on the internet (All Users)',
  [publicGroups.signedIn]:
    'Anyone with an AWS account (Authenticated Users), including outside your organization',
};
const groupsOfCannedAcls: Record<string, string> = {
  'public-read': publicGroups.all,
  'public-read-write': publicGroups.all,
  'authenticated-read': publicGroups.signedIn,
};

/** Whom an ACL lets in that the owner does not know, whatever they may do. */
export function describePublicAclGrants(acl: AclChoice): string[] {
  const groups =
    'cannedAcl' in acl
      ? [groupsOfCannedAcls[acl.cannedAcl]]
      : acl.grants.map(({ grantee }) => (grantee.type === 'Group' ? grantee.uri : undefined));
  return [...new Set(groups.flatMap((uri) => audiences[uri?.trim() ?? ''] ?? []))];
}
