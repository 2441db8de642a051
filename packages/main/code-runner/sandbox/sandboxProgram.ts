import { join } from 'node:path';
import { buildFolder } from '../../buildFolder.ts';
import { type SandboxedProgram, wrapped } from './bubblewrap.ts';

/** Runs one script, which it reads as a job from its input. */
const program = join(buildFolder, 'sandbox.cjs');

/**
 * How to start the process of a script. Node.js itself keeps it from other programs and from all files but those in its
 * own folder, and bubblewrap, if there is one, from all else on the computer.
 */
export function sandboxProgram(scratchDir: string, bubblewrap: string | undefined): SandboxedProgram {
  const node = {
    program: process.execPath,
    args: [
      '--permission',
      `--allow-fs-read=${program}`,
      `--allow-fs-read=${scratchDir}`,
      `--allow-fs-write=${scratchDir}`,
      // It would open files past these limits.
      '--no-experimental-sqlite',
      '--disable-sigusr1',
      '--no-warnings',
      program,
    ],
  };
  return bubblewrap ? wrapped(node, bubblewrap, { readable: [program], writable: [scratchDir] }) : node;
}
