import { type AclGrantee, logDeliveryGroup, publicGroups } from '@corvane/bridge/permissions/acl.ts';

/** The lists that S3 knows by name. */
export const bucketCannedAclOptions = {
  private: 'Private',
  'public-read': 'Public Read',
  'public-read-write': 'Public Read-Write',
  'authenticated-read': 'Authenticated Read',
  'bucket-owner-read': 'Bucket Owner Read',
  'bucket-owner-full-control': 'Bucket Owner Full Control',
  'log-delivery-write': 'Log Delivery Write',
};
export type CannedAcl = keyof typeof bucketCannedAclOptions;

/** What a grant can allow. */
export const aclPermissionOptions = {
  READ: 'Read',
  WRITE: 'Write',
  READ_ACP: 'Read ACL',
  WRITE_ACP: 'Write ACL',
  FULL_CONTROL: 'Full Control',
};

/** Whom a grant can be for. */
export const aclGranteeTypeOptions: Record<Exclude<AclGrantee['type'], 'Unknown'>, string> = {
  CanonicalUser: 'Canonical User',
  AmazonCustomerByEmail: 'Email Address',
  Group: 'Group (URI)',
};

/** The groups that S3 has. */
export const aclGroupUriOptions: Record<string, string> = {
  [publicGroups.all]: 'All Users (Public)',
  [publicGroups.signedIn]: 'Authenticated Users',
  [logDeliveryGroup]: 'Log Delivery',
};
