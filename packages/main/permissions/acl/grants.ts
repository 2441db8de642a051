import type { Grant, Grantee, Permission } from '@aws-sdk/client-s3';
import {
  type AclGrant,
  type AclGrantee,
  type BucketAcl,
  logDeliveryGroup,
  publicGroups,
} from '@corvane/bridge/permissions/acl.ts';
import { codedError } from '../../codedError.ts';
import { isFilled } from '../../inputs.ts';

const knownTypes = ['CanonicalUser', 'AmazonCustomerByEmail', 'Group'] as const;

/** A grant of S3, as the window knows it. */
export function fromS3Grant({ Grantee, Permission }: Grant): AclGrant {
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
  return { Grantee: toS3Grantee(grant?.grantee ?? {}), Permission: grant?.permission as Permission };
}

function toS3Grantee({ type, id, emailAddress, uri, displayName }: Partial<AclGrantee>): Grantee {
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

/** What others may do by the lists that S3 knows by name. */
const cannedRights = new Map([
  ['private', []],
  ['public-read', [`${publicGroups.all} READ`]],
  ['public-read-write', [`${publicGroups.all} READ`, `${publicGroups.all} WRITE`]],
  ['authenticated-read', [`${publicGroups.signedIn} READ`]],
  ['log-delivery-write', [`${logDeliveryGroup} READ_ACP`, `${logDeliveryGroup} WRITE`]],
]);

/** Whether a bucket has the list that S3 knows by this name. */
export function isCannedAcl({ owner, grants }: BucketAcl, name: string): boolean {
  const others = cannedRights.get(name);
  return !!others && areSame(grants.map(rightOf), [`${owner.id} FULL_CONTROL`, ...others]);
}

/** Whether a bucket has these grants. Those to e-mail addresses cannot be found: S3 makes them ones to accounts. */
export function hasGrants({ grants }: BucketAcl, wanted: readonly AclGrant[]): boolean {
  return areSame(grants.map(rightOf), wanted.map(rightOf));
}

function rightOf({ grantee, permission }: AclGrant): string {
  return `${grantee.id ?? grantee.uri ?? grantee.emailAddress} ${permission}`;
}

function areSame(some: string[], others: string[]): boolean {
  return JSON.stringify(some.toSorted()) === JSON.stringify(others.toSorted());
}
