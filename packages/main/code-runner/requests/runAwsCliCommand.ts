import { homedir } from 'node:os';
import type { CliCommandResult } from '@corvane/bridge/code-runner/requests.ts';
import type { RunKeys } from '../keyForms.ts';
import { OutputRedaction } from '../outputRedaction.ts';
import { type FinishedProgram, startProgram } from '../programs/runningProgram.ts';

/** In milliseconds. */
const timeLimit = 60_000;
/** In bytes, for all that one script prints. */
export const MAX_OUTPUT_BYTES = 5_242_880;

interface AwsCliCall {
  /** The path of the AWS CLI. */
  program: string;
  args: readonly string[];
  env: NodeJS.ProcessEnv;
  /** These are hidden in the output. */
  keys: RunKeys;
  /** How much it may print, in bytes. */
  outputLimit: number;
  signal: AbortSignal;
}

/** Runs one command in the user's home folder. Never rejects. */
export async function runAwsCliCommand({
  program,
  args,
  env,
  keys,
  outputLimit,
  signal,
}: AwsCliCall): Promise<CliCommandResult> {
  const finished = await startProgram({
    program,
    args: args.map(fromHome),
    env,
    cwd: homedir(),
    timeLimit,
    // It removes a half upload then, for which AWS would go on charging.
    softStop: { signal: 'SIGINT', killAfter: 15_000 },
    totalOutputLimit: outputLimit,
    isWatched: true,
    signal,
  }).finished;
  const redaction = new OutputRedaction(keys, { exact: true });
  const redact = (text: string) => {
    const stream = redaction.openStream();
    return stream.add(text) + stream.end();
  };
  const [stdout, stderr] = [redact(finished.stdout), redact(finished.stderr)];
  const all = [stdout, stderr].filter(Boolean).join('\n');
  const exitCode = typeof finished.code === 'number' ? finished.code : undefined;
  const error = whyFailed(finished, stderr, signal);
  if (error === undefined) return { success: true, output: all || 'Command executed successfully', exitCode };
  const output = finished.outcome === 'failed' ? stdout : all;
  return { success: false, error, ...(output && { output }), exitCode };
}

/** The user's home folder in a reference to a file, as the AWS CLI is given another one. */
function fromHome(word: string): string {
  return word.replace(/(?<=^(?:--[^=]+=)?fileb?:\/\/)~(?=[\\/])/, () => homedir());
}

/** Undefined when it has succeeded. */
function whyFailed(
  { outcome, code, signal: endedBy }: FinishedProgram,
  stderr: string,
  signal: AbortSignal,
): string | undefined {
  switch (outcome) {
    case 'succeeded':
      return undefined;
    case 'not-started':
      return code === 'ENOENT'
        ? 'AWS CLI is not installed or could not be started from the bundled runtime.'
        : `AWS CLI could not be started (${code}).`;
    case 'too-much-output':
      return `Command output exceeded the ${MAX_OUTPUT_BYTES}-byte safety limit.`;
    case 'timed-out':
      return `Command timed out after ${timeLimit}ms.`;
    case 'stopped':
      return (signal.reason as Error).message;
    case 'failed':
      return (
        stderr || (code === null ? `Command was ended by ${endedBy}` : `Command exited with code ${code}`)
      );
  }
}
