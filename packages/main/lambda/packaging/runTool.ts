import {
  type FinishedProgram,
  type ProgramCall,
  startProgram,
  whyNotStarted,
} from '../../code-runner/index.ts';

/** So much of the end of each output is kept, in characters. */
const kept = 100_000;

export interface ToolCall extends Pick<ProgramCall, 'program' | 'args' | 'timeLimit'> {
  /** Where it works. Nothing goes on there after it. */
  folder: string;
  env?: NodeJS.ProcessEnv;
  signal?: AbortSignal | undefined;
}

/** Runs a program that gets none of the user's keys. Fails when it could not be started, or did not end in time. */
export async function runTool({
  program,
  folder,
  env,
  ...call
}: ToolCall): Promise<Pick<FinishedProgram, 'code' | 'stdout' | 'stderr'>> {
  const output = { stdout: '', stderr: '' };
  const { outcome, code } = await startProgram({
    ...call,
    program,
    env: { ...environmentWithoutKeys(), ...env },
    ownFolder: folder,
    isWatched: true,
    onOutput(text, stream) {
      output[stream] = (output[stream] + text).slice(-kept);
    },
  }).finished;
  if (outcome === 'stopped') throw call.signal!.reason;
  if (outcome === 'timed-out')
    throw new Error(`${program} timed out after ${Math.round(call.timeLimit / 1000)}s`);
  if (outcome === 'not-started') throw Object.assign(new Error(whyNotStarted(program, code)), { code });
  return { ...output, code };
}

function environmentWithoutKeys(): NodeJS.ProcessEnv {
  return Object.fromEntries(Object.entries(process.env).filter(([name]) => !/^AWS_/i.test(name)));
}
