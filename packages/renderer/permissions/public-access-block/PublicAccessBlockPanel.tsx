import type { AccessCardProps } from '../inspector/cardProps.ts';

/** What a bucket refuses of rights for everybody. */
export function PublicAccessBlockPanel({ bucketName }: AccessCardProps) {
  return bucketName;
}
