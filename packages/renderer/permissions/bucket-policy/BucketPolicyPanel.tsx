import type { AccessCardProps } from '../inspector/cardProps.ts';

/** The policy of a bucket as text. */
export function BucketPolicyPanel({ bucketName }: AccessCardProps) {
  return bucketName;
}
