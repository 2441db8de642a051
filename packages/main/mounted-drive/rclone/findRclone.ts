import { access, constants, realpath, stat } from 'node:fs/promises';
import { basename, delimiter, join, posix, win32 } from 'node:path';

/** The rclone that drives use. */
export interface FoundRclone {
  path: string;
  /** It is the copy that came with the program. */
  bundled: boolean;
}

export interface RcloneSurroundings {
  packaged: boolean;
  resourcesFolder: string;
  platform?: NodeJS.Platform;
  env?: NodeJS.ProcessEnv;
}

/** The user's own rclone, or else the one that came with the program. */
export async function resolveRclone(surroundings: RcloneSurroundings): Promise<FoundRclone | undefined> {
  const own = await findRcloneOnPath(surroundings.env);
  if (own) return { path: own, bundled: false };
  const bundled = bundledRclonePath(surroundings);
  return bundled && (await isProgram(bundled)) ? { path: bundled, bundled: true } : undefined;
}

/** The first rclone of the search path, without links: one that leads to another program, as snap's does, is none. */
export async function findRcloneOnPath(env: NodeJS.ProcessEnv = process.env): Promise<string | undefined> {
  const found = await findOnPath('rclone', env);
  const path = found && (await realpath(found).catch(() => undefined));
  return path && /^rclone(\.exe)?$/i.test(basename(path)) ? path : undefined;
}

export function bundledRclonePath({
  packaged,
  resourcesFolder,
  platform = process.platform,
}: RcloneSurroundings): string | undefined {
  if (!packaged) return undefined;
  if (platform === 'win32') return win32.join(resourcesFolder, 'rclone', 'rclone.exe');
  return ['darwin', 'linux'].includes(platform) ? posix.join(resourcesFolder, 'rclone', 'rclone') : undefined;
}

/** Where the system would find a program that is called by its name. */
export async function findOnPath(
  name: string,
  env: NodeJS.ProcessEnv = process.env,
): Promise<string | undefined> {
  const file = process.platform === 'win32' ? `${name}.exe` : name;
  for (const folder of (env.PATH ?? env.Path ?? '').split(delimiter)) {
    const path = join(folder, file);
    if (folder && (await isProgram(path))) return path;
  }
  return undefined;
}

async function isProgram(path: string): Promise<boolean> {
  try {
    await access(path, constants.X_OK);
    return (await stat(path)).isFile();
  } catch {
    return false;
  }
}
