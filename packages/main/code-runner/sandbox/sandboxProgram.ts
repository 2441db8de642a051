import { join } from 'node:path';
import { buildFolder } from '../../buildFolder.ts';
import { findBubblewrap, type SandboxedProgram, wrapped } from './bubblewrap.ts';

/** Runs one script, which it reads as a job from its input. */
const scriptRunner = join(buildFolder, 'sandbox.cjs');
/** Keeps a program apart that gets the runtime as it is. */
const keepApart = join(buildFolder, 'keep-apart.cjs');

/** How to start the process of a script. */
export function sandboxProgram(scratchDir: string, bubblewrap: string | undefined): SandboxedProgram {
  return walledNode([scriptRunner], [scriptRunner], scratchDir, bubblewrap);
}

/** How to start a program for Node.js that runs code of the user as it would run elsewhere, but without any keys. */
export async function handlerNode(
  program: string,
  args: readonly string[],
  folder: string,
  findWall = findBubblewrap,
): Promise<SandboxedProgram> {
  const ownArgs = ['--require', keepApart, program, ...args];
  return walledNode([keepApart, program], ownArgs, folder, await findWall());
}

/**
 * Node.js itself keeps a program from other programs and from all files but those in its own folder, and bubblewrap, if
 * there is one, from all else on the computer.
 */
function walledNode(
  readable: string[],
  args: readonly string[],
  folder: string,
  bubblewrap: string | undefined,
): SandboxedProgram {
  const node = {
    program: process.execPath,
    args: [
      '--permission',
      ...[...readable, folder].map((path) => `--allow-fs-read=${path}`),
      `--allow-fs-write=${folder}`,
      // It would open files past these limits.
      '--no-experimental-sqlite',
      '--disable-sigusr1',
      '--no-warnings',
      ...args,
    ],
  };
  return bubblewrap ? wrapped(node, bubblewrap, { readable, writable: [folder] }) : node;
}
