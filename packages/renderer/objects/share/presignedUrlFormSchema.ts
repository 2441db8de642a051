import { z } from 'zod';

const notMinutes = 'Duration must be a positive integer representing minutes.';

/** How long a link works, and what it is for. */
export const presignedUrlFormSchema = z.object({
  durationMinutes: z
    .number(notMinutes)
    .int(notMinutes)
    .positive(notMinutes)
    .max(10_080, 'Duration cannot exceed 7 days (10080 minutes).'),
  label: z.string().trim().max(120, 'Recipient or purpose must be 120 characters or fewer.'),
});

export type PresignedUrlForm = z.infer<typeof presignedUrlFormSchema>;
