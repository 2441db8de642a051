import { realpathSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { posix, win32 } from 'node:path';

/** What the policy is judged by. */
export interface PathEnvironment {
  homeDir: string;
  tempDir: string;
  /** Where the program keeps its data; empty when that is unknown. */
  userDataDir: string;
  platform: string;
  /** Follows links; fails for what does not exist. */
  realpath(path: string): string;
}

export type PathPurpose = 'read' | 'write';

type PathCheck = { valid: true } | { valid: false; error: string };

/**
 * Whether the window may name a local path: it must really lie in the user's home folder, a temporary folder or the
 * program's own. /tmp is for reading only, as other users may have put links there that lead into this user's home.
 */
export function checkLocalPathAllowed(
  path: unknown,
  environment: PathEnvironment,
  purpose: PathPurpose = 'read',
): PathCheck {
  if (typeof path !== 'string' || path === '') return { valid: false, error: 'File path is required.' };
  const { homeDir, tempDir, userDataDir, platform } = environment;
  const { sep, parse, resolve } = platform === 'win32' ? win32 : posix;
  const isSharedTempAllowed = platform !== 'win32' && purpose === 'read';
  const roots = [homeDir, tempDir, isSharedTempAllowed ? '/tmp' : '', userDataDir]
    .filter((root) => root !== '')
    .map((root) => placeOf(resolve(root), environment))
    // A home folder of "/" must not allow everything.
    .filter((root) => root !== parse(root).root);
  const target = placeOf(resolve(path), environment);
  if (roots.some((root) => target === root || target.startsWith(root + sep))) return { valid: true };
  return {
    valid: false,
    error: `File path is outside allowed directories. Choose a location in ${foldersOf(platform, purpose)}.`,
  };
}

/** Checks a path that the window names, on this system. */
export function validateFilePath(path: unknown, userDataDir: string, purpose?: PathPurpose): PathCheck {
  const environment = {
    homeDir: homedir(),
    tempDir: tmpdir(),
    userDataDir,
    platform: process.platform,
    realpath: realpathSync.native,
  };
  return checkLocalPathAllowed(path, environment, purpose);
}

/** Where a path really lies. Of what does not exist yet, the folder that it is to lie in decides. */
function placeOf(path: string, environment: PathEnvironment): string {
  const { dirname, basename, join } = environment.platform === 'win32' ? win32 : posix;
  try {
    return environment.realpath(path);
  } catch {
    const folder = dirname(path);
    return folder === path ? path : join(placeOf(folder, environment), basename(path));
  }
}

function foldersOf(platform: string, purpose: PathPurpose): string {
  if (platform === 'win32') return 'your user folder, its temp folder or the app data folder';
  return purpose === 'read'
    ? 'your home folder, a temp folder (such as /tmp) or the app data folder'
    : 'your home folder, your temp folder or the app data folder';
}
