import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** Whom an ACL gives a right: S3 knows each kind by another of these texts. */
export interface AclGrantee {
  /** "Unknown" only comes from S3, for kinds that are newer than this program. */
  type: 'CanonicalUser' | 'AmazonCustomerByEmail' | 'Group' | 'Unknown';
  id?: string | undefined;
  /** Of a group. */
  uri?: string | undefined;
  emailAddress?: string | undefined;
  displayName?: string | undefined;
}

const groups = 'http://acs.amazonaws.com/groups';

/** The groups of S3 that hold people whom the owner does not know. */
export const publicGroups = {
  all: `${groups}/global/AllUsers`,
  signedIn: `${groups}/global/AuthenticatedUsers`,
};

/** What writes the logs of S3 into buckets. */
export const logDeliveryGroup = `${groups}/s3/LogDelivery`;

export function isPublicGroup(uri: string | undefined): boolean {
  return !!uri?.startsWith(`${groups}/global/`);
}

export interface AclGrant {
  grantee: AclGrantee;
  /** "READ", "WRITE", "READ_ACP", "WRITE_ACP", "FULL_CONTROL", or what S3 has added since. */
  permission: string;
}

/** Who may do what by a bucket's access control list. */
export interface BucketAcl {
  owner: { id: string; displayName?: string | undefined };
  grants: AclGrant[];
}

const toGroup = (uri: string, permission: string): AclGrant => ({
  grantee: { type: 'Group', uri },
  permission,
});

/** What others than the owner may do by the lists that S3 knows by name. */
const cannedGrants: Record<string, AclGrant[]> = {
  private: [],
  'public-read': [toGroup(publicGroups.all, 'READ')],
  'public-read-write': [toGroup(publicGroups.all, 'READ'), toGroup(publicGroups.all, 'WRITE')],
  'authenticated-read': [toGroup(publicGroups.signedIn, 'READ')],
  'log-delivery-write': [toGroup(logDeliveryGroup, 'READ_ACP'), toGroup(logDeliveryGroup, 'WRITE')],
  // The next two lists are about objects of others. A bucket itself has no other owner.
  'bucket-owner-read': [],
  'bucket-owner-full-control': [],
};

/** The name of the usual list that a bucket has, such as "private" or "public-read"; nothing when it is one of its own. */
export function cannedAclOf(acl: BucketAcl): string | undefined {
  return Object.keys(cannedGrants).find((name) => hasCannedAcl(acl, name));
}

/** Whether a bucket has the usual list of this name. */
export function hasCannedAcl({ owner, grants }: BucketAcl, name: string): boolean {
  const grantee: AclGrantee = { type: 'CanonicalUser', id: owner.id || undefined };
  const owners = { grantee, permission: 'FULL_CONTROL' };
  return Object.hasOwn(cannedGrants, name) && areSameGrants(grants, [owners, ...cannedGrants[name]!]);
}

/** Whether two lists of grants give the same rights to the same grantees. Order and display names say nothing. */
export function areSameGrants(some: readonly AclGrant[], others: readonly AclGrant[]): boolean {
  const rightsOf = (grants: readonly AclGrant[]) => JSON.stringify(grants.map(rightOf).sort());
  return rightsOf(some) === rightsOf(others);
}

function rightOf({ grantee, permission }: AclGrant): string {
  return `${grantee.id ?? grantee.uri ?? grantee.emailAddress} ${permission}`;
}

/** One of the lists that S3 knows by name, or else all grants of the new one. */
export type AclChoice = { cannedAcl: string } | { grants: readonly AclGrant[] };

/** The grants of a choice. Of a list with a name, they are those that others than the owner get. */
export function grantsOf(choice: AclChoice): readonly AclGrant[] {
  return 'cannedAcl' in choice ? (cannedGrants[choice.cannedAcl] ?? []) : choice.grants;
}

export const aclRequests = {
  getBucketAcl: request<{ bucketName: string }, Answer<{ acl: BucketAcl }>>('getBucketAcl', 'reads'),
  /** `seen` are the grants that the user began with. With others by now, nothing is written: "SettingsChanged". */
  putBucketAcl: request<{ bucketName: string; acl: AclChoice; seen: readonly AclGrant[] }, Answer>(
    'putBucketAcl',
    'changes',
  ),
};
