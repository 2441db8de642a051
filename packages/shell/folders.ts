import { statfsSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { isAbsolute, join, resolve } from 'node:path';

/** The folder in which the system keeps programs' data for this user. */
export function appDataFolder(platform = process.platform, env = process.env): string {
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  if (platform === 'win32') return env.APPDATA || join(homedir(), 'AppData', 'Roaming');
  const { XDG_CONFIG_HOME: folder = '' } = env;
  return isAbsolute(folder) ? folder : join(homedir(), '.config');
}

/** The user-data folder that the arguments name with `--user-data-dir`, if they do. */
export function givenDataFolder(args: readonly string[]): string | undefined {
  const flag = '--user-data-dir';
  for (const [index, argument] of args.entries()) {
    const folder =
      argument === flag
        ? args[index + 1]
        : argument.startsWith(`${flag}=`) && argument.slice(flag.length + 1);
    if (folder) return resolve(folder);
  }
  return undefined;
}

/** In bytes: so much a browser writes in a new profile. */
const enoughRoom = 16 * 1024 ** 2;

/** A folder for what is soon thrown away: the system's own, or one in memory when that is on a full disk. */
export function findTemporaryFolder(): string {
  const inMemory = process.platform === 'linux' ? [process.env.XDG_RUNTIME_DIR, '/dev/shm'] : [];
  return [tmpdir(), ...inMemory].find((folder) => folder && hasRoom(folder)) ?? tmpdir();
}

function hasRoom(folder: string): boolean {
  try {
    const { bavail, bsize } = statfsSync(folder);
    return bavail * bsize >= enoughRoom;
  } catch {
    return false;
  }
}
