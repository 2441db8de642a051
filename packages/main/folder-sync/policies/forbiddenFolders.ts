import { homedir } from 'node:os';
import { posix, win32 } from 'node:path';
import { isInside } from '../../disk/isInside.ts';
import { folderPlace } from './folderPlace.ts';

/** Folders that are the system's, with all that is in them. */
const systemFolders: Partial<Record<NodeJS.Platform, readonly string[]>> = {
  darwin: [
    ...['/System', '/Library', '/private', '/usr', '/bin', '/sbin', '/etc', '/var', '/dev', '/Applications'],
  ],
  win32: [
    'C:\\Windows',
    'C:\\Program Files',
    'C:\\Program Files (x86)',
    'C:\\ProgramData',
    'C:\\$Recycle.Bin',
    'C:\\System Volume Information',
  ],
  linux: ['/boot', '/dev', '/proc', '/sys', '/etc', '/usr', '/bin', '/sbin', '/var', '/run'],
};

/** Where the folders are that decide, links followed. */
export interface FolderPlaces {
  home: string;
  /** Where the program keeps its data. */
  userData: string;
  platform: NodeJS.Platform;
}

/** Why a folder may not be synced; nothing when it may. It is judged by where it really lies. */
export async function forbiddenFolder(path: string, userDataFolder: string): Promise<string | undefined> {
  const [folder, home, userData] = await Promise.all([path, homedir(), userDataFolder].map(folderPlace));
  return forbiddenPlace(folder!, { home: home!, userData: userData!, platform: process.platform });
}

export function forbiddenPlace(
  folder: string,
  { home, userData, platform }: FolderPlaces,
): string | undefined {
  const { parse, sep } = platform === 'win32' ? win32 : posix;
  const nameOf = (path: string) => (platform === 'win32' ? path.toLowerCase() : path);
  const isIn = (around: string, path: string) =>
    nameOf(around) === nameOf(path) || isInside(nameOf(around), nameOf(path), sep);

  if (parse(folder).root === folder) return 'Cannot sync the root of a drive. Pick a specific folder.';
  if (nameOf(folder) === nameOf(home)) {
    return 'Cannot sync your entire home directory. Pick a specific subfolder.';
  }
  if (isIn(folder, userData) || isIn(userData, folder)) {
    return 'Cannot sync a folder with the data of this app, which changes with every sync. Pick another folder.';
  }
  if (platform === 'darwin' && isIn(`${home}/Library`, folder)) {
    return 'Cannot sync ~/Library. It contains app caches and preferences that change constantly.';
  }
  // Some systems keep all homes in a folder of theirs.
  if (isIn(home, folder)) return undefined;
  const system = (systemFolders[platform] ?? systemFolders.linux)!.find((each) => isIn(each, folder));
  return system && `Cannot sync system path ${system}. Pick a user folder.`;
}
