/*
 * Gives a grantee the most readable name it carries: a display name or known group title first,
 * then the raw identifier, then a fixed text for its type.
 */
import type { AclGrantee } from '@corvane/bridge/permissions/acl.ts';
import { aclGroupUriOptions } from './aclOptions.ts';

/** What the one that has a grant is called. */
export function aclGranteeLabel({ type, displayName, id, emailAddress, uri = '' }: AclGrantee): string {
  switch (type) {
    case 'CanonicalUser':
      return displayName || id || 'Unknown User';
    case 'AmazonCustomerByEmail':
      return emailAddress || 'Unknown Email';
    case 'Group':
      return aclGroupUriOptions[uri] || uri || 'Unknown Group';
    case 'Unknown':
      return 'Unknown';
  }
}
