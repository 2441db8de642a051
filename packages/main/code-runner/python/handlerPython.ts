import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { findBubblewrap, type SandboxedProgram, wrapped } from '../sandbox/bubblewrap.ts';
import { findInterpreter } from './findInterpreter.ts';

interface HandlerFolders {
  /** Its own. */
  folder: string;
  /** What it finds as "/tmp", as far as the system allows that. */
  temporary: string;
  /** What else it reads. */
  readable: string[];
}

/** What Python checks servers by. */
const certificates = ['/etc/ssl', '/etc/pki', '/usr/share/ca-certificates'];

/**
 * How to start a program for Python that runs code of the user without any keys. Where bubblewrap is installed, it sees no file
 * of the user's but the packages of Python.
 */
export async function handlerPython(
  python: string,
  args: readonly string[],
  { folder, temporary, readable }: HandlerFolders,
  findWall = findBubblewrap,
): Promise<SandboxedProgram & { env: NodeJS.ProcessEnv }> {
  const { program, userBase, homes } = await findInterpreter(python, folder);
  const { SystemRoot } = process.env;
  const env = {
    PYTHONUNBUFFERED: '1',
    PYTHONDONTWRITEBYTECODE: '1',
    ...(userBase && { PYTHONUSERBASE: userBase }),
    // Without the first, Python does not start on Windows; without the second, it prints in the system's code page.
    ...(SystemRoot && { SystemRoot, PYTHONIOENCODING: 'utf-8' }),
  };
  const bubblewrap = homes && (await findWall());
  if (!bubblewrap) return { program, args, env };
  const packages = userBase ? [join(userBase, 'lib')] : [];
  const found = [...homes, ...packages, ...certificates].filter((path) => existsSync(path));
  const visible = { readable: [...found, ...readable], writable: [folder], temporary };
  return { ...wrapped({ program, args }, bubblewrap, visible), env };
}
