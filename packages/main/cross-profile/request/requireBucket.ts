import { isFilled, requireInput } from '../../requests/inputs.ts';

/** The name of a bucket without blanks around it. Compatible servers allow more names than AWS. */
export function requireBucket(name: unknown): string {
  const bucket = isFilled(name) ? name.trim() : '';
  requireInput(/^[^\s/\\]{1,255}$/.test(bucket), 'A valid S3 bucket name is required.');
  return bucket;
}
