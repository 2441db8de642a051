import { z } from 'zod';

/** What can be said of a new bucket before S3 is asked. */
export const createBucketSchema = z.object({
  bucketName: z
    .string()
    .min(3, 'Bucket name must be at least 3 characters long.')
    .max(63, 'Bucket name must be no more than 63 characters long.')
    .regex(
      /^[a-z0-9][a-z0-9.-]*[a-z0-9]$/,
      'Bucket name can only contain lowercase letters, numbers, dots (.), and hyphens (-). It must start and end with a letter or number.',
    ),
});
