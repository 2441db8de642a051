import { z } from 'zod';

/** What the form for a new access-key profile must hold. */
export const accessKeyProfileSchema = z.object({
  profileName: z.string().min(1, 'Profile name is required'),
  accessKeyId: z.string().min(1, 'AWS Access Key ID is required'),
  secretAccessKey: z.string().min(1, 'AWS Secret Access Key is required'),
  sessionToken: z.string().optional(),
  region: z.string().min(1, 'AWS Region is required'),
});

export type AccessKeyProfile = z.infer<typeof accessKeyProfileSchema>;
