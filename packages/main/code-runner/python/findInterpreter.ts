import { startProgram } from '../programs/runningProgram.ts';

export interface Interpreter {
  program: string;
  /** Where the packages are that the user has installed for themselves. */
  userBase?: string;
  /** The folders that it and its own packages are in. */
  homes?: string[];
}

const question = `import json, site, sys
print(json.dumps([sys.executable, site.getuserbase(), sys.prefix, sys.base_prefix]))`;

/**
 * Asks Python where it is. What is on the search path may only choose one of several by the user's surroundings, which a run
 * does not get.
 */
export async function findInterpreter(program: string, folder: string): Promise<Interpreter> {
  const { outcome, stdout } = await startProgram({
    program,
    args: ['-c', question],
    env: process.env,
    ownFolder: folder,
    timeLimit: 10_000,
    outputLimit: 65_536,
  }).finished;
  // Why it cannot be started is told by the run itself.
  if (outcome !== 'succeeded') return { program };
  // What the user has installed may print something before.
  const [executable, userBase, ...homes] = JSON.parse(stdout.trim().split('\n').at(-1)!);
  return { program: executable || program, userBase, homes };
}
