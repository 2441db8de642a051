import { win32 } from 'node:path';
import { searchPath } from '../searchPath.ts';

interface Command {
  program: string;
  args: readonly string[];
}

/** These come as scripts on Windows, which only the command line runs. Give them no argument that needs quoting. */
const scripts = ['mvn', 'npm'];

/** How to start a program that the user has installed. Undefined when it is known not to be there. */
export function installedCommand(
  program: string,
  args: readonly string[],
  { platform = process.platform, path = process.env.PATH } = {},
): Command | undefined {
  if (platform !== 'win32' || !scripts.includes(program)) return { program, args };
  const isInstalled = searchPath(path, win32, `${program}.cmd`).length > 0;
  return isInstalled ? { program: 'cmd.exe', args: ['/d', '/c', `${program}.cmd`, ...args] } : undefined;
}
