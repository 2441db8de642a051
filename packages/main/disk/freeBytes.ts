import { statfs } from 'node:fs/promises';

/** The free bytes for the user where the folder lies; nothing when the system does not say. */
export async function defaultFreeBytes(folder: string): Promise<number | undefined> {
  try {
    const { bavail, bsize } = await statfs(folder);
    return bavail * bsize;
  } catch {
    return undefined;
  }
}
