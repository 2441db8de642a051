import { readFile, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { isReachable } from './reachable.ts';

const usualNames = {
  desktop: 'Desktop',
  documents: 'Documents',
  downloads: 'Downloads',
  pictures: 'Pictures',
} as const;

type UserFolder = keyof typeof usualNames;

/** The user's own folders, as far as they exist on this computer. */
export async function findUserFolders(home = homedir()): Promise<Map<UserFolder, string>> {
  const noted = process.platform === 'linux' ? await readUserDirs(home) : {};
  // Windows can keep some of these folders in the user's cloud drive instead.
  const roots = [process.env.OneDrive, home].filter((root) => root !== undefined);
  const found = new Map<UserFolder, string>();
  for (const [kind, name] of Object.entries(usualNames) as [UserFolder, string][]) {
    const candidates = noted[kind] ? [noted[kind]] : roots.map((root) => join(root, name));
    for (const folder of candidates) {
      // A folder that the user does without is noted as the home folder.
      if (!found.has(kind) && folder !== home && (await isFolder(folder))) found.set(kind, folder);
    }
  }
  return found;
}

/** Whether there is a folder, itself or behind a link. */
export async function isFolder(path: string): Promise<boolean> {
  if (!(await isReachable(path))) return false;
  return stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
}

async function readUserDirs(home: string): Promise<ReturnType<typeof parseUserDirs>> {
  const file = join(process.env.XDG_CONFIG_HOME || join(home, '.config'), 'user-dirs.dirs');
  return parseUserDirs(await readFile(file, 'utf8').catch(() => ''), home);
}

/** Reads the notes of a Linux desktop, where the user's folders have names in the user's language. */
export function parseUserDirs(text: string, home: string): Partial<Record<UserFolder, string>> {
  const kinds = {
    DESKTOP: 'desktop',
    DOCUMENTS: 'documents',
    DOWNLOAD: 'downloads',
    PICTURES: 'pictures',
  } as const;
  const folders: Partial<Record<UserFolder, string>> = {};
  for (const [, key, value] of text.matchAll(/^\s*XDG_(DESKTOP|DOCUMENTS|DOWNLOAD|PICTURES)_DIR="(.*)"/gm)) {
    const path = value!.replace(/\\(.)/g, '$1').replace(/^\$HOME(?=\/|$)/, home);
    if (path.startsWith('/')) folders[kinds[key as keyof typeof kinds]] = path.replace(/(?<=.)\/+$/, '');
  }
  return folders;
}
