import { type FinishedProgram, startProgram } from '../../code-runner/index.ts';
import { baseRcloneEnvironment } from './environment.ts';

interface RcloneRun {
  path: string;
  args: readonly string[];
  env?: Record<string, string>;
  /** In milliseconds. */
  timeLimit: number;
  input?: string;
  signal?: AbortSignal;
  /** Bytes of output, of which more ends the run. */
  outputLimit?: number;
}

/** Runs an rclone that ends by itself. It never goes on after this program. */
export function runRclone({
  path,
  env,
  outputLimit = 1_000_000,
  ...run
}: RcloneRun): Promise<FinishedProgram> {
  return startProgram({
    ...run,
    program: path,
    env: env ?? baseRcloneEnvironment(),
    outputLimit,
    isWatched: true,
  }).finished;
}

/** Why a run has failed, in rclone's last words. */
export function reasonOf({ stderr, code, outcome }: FinishedProgram): string {
  const lines = stderr.trim().split(/\r?\n/);
  const last = withoutTime(lines.at(-1) ?? '').slice(0, 300);
  if (outcome === 'timed-out') return 'rclone took too long.';
  return last || `rclone exited with code ${code}`;
}

/** A line of rclone's log without the time at its beginning. */
export const withoutTime = (line: string) => line.replace(/^\d{4}\/\d\d\/\d\d \d\d:\d\d:\d\d /, '');

/**
 * A password in the form that rclone's settings take. It goes in over standard input: anybody could read it in a list of
 * processes.
 */
export async function obscureSecret(path: string, secret: string): Promise<string> {
  const run = await runRclone({ path, args: ['obscure', '-'], input: secret, timeLimit: 10_000 });
  const obscured = run.stdout.trim();
  if (run.outcome === 'succeeded' && obscured) return obscured;
  throw new Error(run.stderr.trim() || 'Could not protect the password for rclone');
}
