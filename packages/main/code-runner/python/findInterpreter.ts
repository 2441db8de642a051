import { startProgram } from '../programs/runningProgram.ts';

export interface Interpreter {
  program: string;
  /** Where the packages are that the user has installed for themselves. */
  userBase?: string;
}

/**
 * Asks Python where it is. What is on the search path may only choose one of several by the user's surroundings, which a run
 * does not get.
 */
export async function findInterpreter(program: string, folder: string): Promise<Interpreter> {
  const { outcome, stdout } = await startProgram({
    program,
    args: ['-c', 'import json, site, sys; print(json.dumps([sys.executable, site.getuserbase()]))'],
    env: process.env,
    ownFolder: folder,
    timeLimit: 10_000,
    outputLimit: 65_536,
  }).finished;
  // Why it cannot be started is told by the run itself.
  if (outcome !== 'succeeded') return { program };
  // What the user has installed may print something before.
  const [executable, userBase] = JSON.parse(stdout.trim().split('\n').at(-1)!);
  return { program: executable || program, userBase };
}
