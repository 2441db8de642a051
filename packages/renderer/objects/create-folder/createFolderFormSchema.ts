import { z } from 'zod';

/** The name of a new folder. Whether its whole key is too long depends on where it goes, and is for S3 to say. */
export const createFolderFormSchema = z.object({
  folderName: z
    .string()
    .trim()
    .min(1, 'Folder name cannot be empty.')
    .refine((name) => !name.includes('/'), "Folder name cannot contain '/' characters.")
    .max(1_010, 'Folder name is too long.'),
});
