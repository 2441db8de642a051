/*
 * Translates single grants between the form of S3 and that of the window. Reading is lenient and
 * turns what it does not know into Unknown; writing is strict and throws for a grantee that it
 * cannot name in full, so an Unknown that was read cannot be sent back.
 */
import type { Grant, Grantee, Permission } from '@aws-sdk/client-s3';
import type { AclGrant, AclGrantee } from '@corvane/bridge/permissions/acl.ts';
import { codedError } from '../../errors/codedError.ts';
import { isFilled } from '../../requests/inputs.ts';

const knownTypes = ['CanonicalUser', 'AmazonCustomerByEmail', 'Group'] as const;

/** A grant of S3, as the window knows it. */
export function fromS3Grant({ Grantee, Permission }: Grant): AclGrant {
  // Empty strings become undefined, so the window sees one form of "not there".
  return {
    grantee: {
      type: knownTypes.find((type) => type === Grantee?.Type) ?? 'Unknown',
      id: Grantee?.ID || undefined,
      uri: Grantee?.URI || undefined,
      emailAddress: Grantee?.EmailAddress || undefined,
      displayName: Grantee?.DisplayName || undefined,
    },
    permission: Permission || 'Unknown',
  };
}

/** A grant from the window, as S3 takes it. Fails where it would be one to nobody. */
export function toS3Grant(grant: Partial<AclGrant> | null): Grant {
  // A null grant or one without a grantee becomes an empty grantee, which toS3Grantee refuses. The
  // permission is passed on unchecked.
  return { Grantee: toS3Grantee(grant?.grantee ?? {}), Permission: grant?.permission as Permission };
}

function toS3Grantee({ type, id, emailAddress, uri, displayName }: Partial<AclGrantee>): Grantee {
  // Each type counts only with its own field: a Group that has an id but no uri ends at the error
  // below.
  if (type === 'CanonicalUser' && isFilled(id))
    return { Type: type, ID: id, DisplayName: displayName || undefined };
  if (type === 'AmazonCustomerByEmail' && isFilled(emailAddress))
    return { Type: type, EmailAddress: emailAddress };
  if (type === 'Group' && isFilled(uri)) return { Type: type, URI: uri };
  throw codedError(
    'InvalidParameter',
    'Corvane cannot tell S3 to whom one of the grants is given, so nothing was saved. Remove that grant, or change the list with another program.',
  );
}
