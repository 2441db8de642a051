import { lstat, readdir } from 'node:fs/promises';
import { isInside } from '../../disk/isInside.ts';
import type { DriveSystem } from './mountTable.ts';

/** Fails unless a drive can appear at a folder without hiding anything. The message is for the user. */
export async function checkMountFolder(
  folder: string,
  system: Pick<DriveSystem, 'isMountPoint'>,
  drives: readonly string[],
): Promise<void> {
  if (drives.some((drive) => isInside(drive, folder)))
    throw new Error('That folder lies in a mounted drive. Choose one outside of it.');
  // Looked up first: to touch a drive that hangs would never end.
  if (await system.isMountPoint(folder)) throw new Error('Another drive is mounted at that folder already.');
  const found = await lstat(folder).catch((error: NodeJS.ErrnoException) => {
    throw error.code === 'ENOENT' ? new Error(`There is no folder ${folder}.`) : error;
  });
  if (!found.isDirectory()) throw new Error('Mount target must be a real local directory');
  if ((await readdir(folder)).length > 0)
    throw new Error('Mount target must be empty so local files cannot be hidden');
}
