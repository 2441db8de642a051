import type { AccessCardProps } from '../inspector/cardProps.ts';

/** Which web pages may use a bucket. */
export function CorsPanel({ bucketName }: AccessCardProps) {
  return bucketName;
}
