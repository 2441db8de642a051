import { type AclChoice, grantsOf, publicGroups } from '@corvane/bridge/permissions/acl.ts';

const audiences = {
  [publicGroups.all]: 'Anyone on the internet (All Users)',
  [publicGroups.signedIn]:
    'Anyone with an AWS account (Authenticated Users), including outside your organization',
};

/** Whom an ACL lets in that the owner does not know, whatever they may do. */
export function describePublicAclGrants(acl: AclChoice): string[] {
  const groups = grantsOf(acl).map(({ grantee }) => (grantee.type === 'Group' ? grantee.uri : undefined));
  return [...new Set(groups.flatMap((uri) => audiences[uri?.trim() ?? ''] ?? []))];
}
