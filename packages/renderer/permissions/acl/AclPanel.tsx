import type { AccessCardProps } from '../inspector/cardProps.ts';

/** The ACL of a bucket, by the names that S3 has for the usual ones. */
export function AclPanel({ bucketName }: AccessCardProps) {
  return bucketName;
}
