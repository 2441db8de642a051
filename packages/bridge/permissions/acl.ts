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

/** One of the lists that S3 knows by name, or else all grants of the new one. */
export type AclChoice = { cannedAcl: string } | { grants: readonly AclGrant[] };

export const aclRequests = {
  getBucketAcl: request<{ bucketName: string }, Answer<{ acl: BucketAcl }>>('getBucketAcl', 'reads'),
  /** `seen` are the grants that the user began with. With others by now, nothing is written: "SettingsChanged". */
  putBucketAcl: request<{ bucketName: string; acl: AclChoice; seen: readonly AclGrant[] }, Answer>(
    'putBucketAcl',
    'changes',
  ),
};
