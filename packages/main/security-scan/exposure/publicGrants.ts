import { type AclGrant, publicGroups } from '@corvane/bridge/permissions/acl.ts';
import type { Severity } from '@corvane/bridge/security-scan/findings.ts';

interface PublicGrant {
  severity: Severity;
  /** Who has which right, such as "READ to everyone". */
  text: string;
  /** What S3 calls those who have it. */
  group: string;
}

/** The rights in an access control list that strangers have. */
export function publicGrantsIn(grants: readonly AclGrant[]): PublicGrant[] {
  return grants.flatMap(({ grantee: { uri }, permission }): PublicGrant[] => {
    if (uri === publicGroups.all)
      return [{ severity: 'high', text: `${permission} to everyone`, group: 'AllUsers' }];
    if (uri === publicGroups.signedIn)
      return [{ severity: 'medium', text: `${permission} to any AWS user`, group: 'AuthenticatedUsers' }];
    return [];
  });
}
