import { win32 } from 'node:path';
import type { OutputRedaction } from '../outputRedaction.ts';
import { type FinishedProgram, type ProgramCall, startProgram } from '../programs/runningProgram.ts';
import { searchPath } from '../searchPath.ts';
import type { ExecutionStep } from './executionPlan.ts';

/** In bytes. */
const MAX_OUTPUT_SIZE = 5_242_880;
const approved = /^(go|mvn|java|cargo|dotnet|\.[\\/](target[\\/]debug[\\/])?(mirelo-)?runner(\.exe)?)$/;

export interface FinishedStep extends Pick<FinishedProgram, 'outcome' | 'code'> {
  /** Of both streams, in the order in which it came, without the keys. */
  output: string;
}

/** Runs one step of a plan. What it prints beyond the limit is dropped. */
export async function runStep(
  { program, args }: ExecutionStep,
  redaction: OutputRedaction,
  call: Pick<ProgramCall, 'env' | 'ownFolder' | 'timeLimit' | 'signal'>,
): Promise<FinishedStep> {
  if (!approved.test(program)) return { outcome: 'not-started', code: 'EPERM', output: '' };
  const start =
    process.platform === 'win32' ? startOnWindows(program, args, call.env.PATH) : { program, args };
  if (!start) return { outcome: 'not-started', code: 'ENOENT', output: '' };
  const redacted = { stdout: redaction.openStream(), stderr: redaction.openStream() };
  let output = '';
  let size = 0;
  const keep = (text: string) => {
    if (size < MAX_OUTPUT_SIZE) output += text;
    size += Buffer.byteLength(text);
  };
  const { outcome, code } = await startProgram({
    ...call,
    ...start,
    input: null,
    isWatched: true,
    onOutput(text, stream) {
      if (size < MAX_OUTPUT_SIZE) keep(redacted[stream].add(text));
    },
  }).finished;
  for (const stream of Object.values(redacted)) keep(stream.end());
  return { outcome, code, output };
}

/** Maven comes as a script there, which only the command line runs. None of its arguments needs quoting. */
export function startOnWindows(program: string, args: string[], path: string | undefined) {
  if (program !== 'mvn') return { program, args };
  const isInstalled = searchPath(path, win32, 'mvn.cmd').length > 0;
  return isInstalled ? { program: 'cmd.exe', args: ['/d', '/c', 'mvn.cmd', ...args] } : undefined;
}
