import { homedir } from 'node:os';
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
