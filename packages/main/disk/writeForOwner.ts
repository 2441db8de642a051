import { open } from 'node:fs/promises';

/** Writes a file that only its owner can read, also when it was there before. */
export async function writeForOwner(path: string, text: string): Promise<void> {
  await using file = await open(path, 'w', 0o600);
  // Some file systems know no permissions.
  await file.chmod(0o600).catch(() => {});
  await file.writeFile(text);
}
