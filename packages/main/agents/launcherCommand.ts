import { existsSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';

const script = join(import.meta.dirname, 'launcher', 'launcher.ts');

/**
 * How an assistant starts the launcher. Assistants hand on hardly any of their environment, so it names the program's own Node.js
 * and its data folder. An installed copy goes through the link `current`: the next update removes the version that runs now.
 */
export function launcherCommand(
  userDataFolder: string,
  node = process.execPath,
): { program: string; args: string[] } {
  const version = dirname(node);
  const current = join(dirname(dirname(version)), 'current');
  const isInstalled = existsSync(join(version, 'corvane')) && existsSync(current);
  const lasting = (path: string) =>
    isInstalled && path.startsWith(version + sep) ? join(current, path.slice(version.length)) : path;
  return { program: lasting(node), args: [lasting(script), userDataFolder] };
}
