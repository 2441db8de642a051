import { isFilled, requireBucketName, requireInput } from '../requests/inputs.ts';

/** The name of the bucket that a request is about. Blanks around it do not count. */
export function trimmedBucketName(name: unknown): string {
  requireInput(isFilled(name), 'bucketName is required.', 'InvalidParameter_BucketName');
  const trimmed = name.trim();
  requireBucketName(trimmed);
  return trimmed;
}
