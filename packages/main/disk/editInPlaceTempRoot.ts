import { posix, win32 } from 'node:path';

/**
 * Where the local copies of edited objects lie, each in a folder of its own. On Windows the user-data folder belongs to a
 * profile that may move from computer to computer.
 */
export function editInPlaceTempRoot(
  userDataFolder: string,
  platform: string = process.platform,
  { LOCALAPPDATA: local = '' }: NodeJS.ProcessEnv = process.env,
): string {
  if (platform !== 'win32') return posix.join(userDataFolder, 'edit-in-place');
  return win32.isAbsolute(local)
    ? win32.join(local, 'Corvane', 'edit-in-place')
    : win32.join(userDataFolder, 'edit-in-place');
}
