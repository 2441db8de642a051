/*
 * Starts one program of a plan, provided that its name is approved and a command is found for it,
 * and collects its redacted output up to a size limit. A refused or missing program gives an
 * answer of the same shape as one that ran, so the caller tells the cases apart by outcome and
 * code.
 */
import type { OutputRedaction } from '../outputRedaction.ts';
import { installedCommand } from '../programs/installedCommand.ts';
import { type FinishedProgram, type ProgramCall, startProgram } from '../programs/runningProgram.ts';
import type { ExecutionStep } from './executionPlan.ts';

/** In bytes. */
const MAX_OUTPUT_SIZE = 5_242_880;
/**
 * Has to match the whole name: ./runner passes, /tmp/go does not. A plan with a new program needs
 * an entry here.
 */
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
  const command = installedCommand(program, args, { path: call.env.PATH });
  if (!command) return { outcome: 'not-started', code: 'ENOENT', output: '' };
  const redacted = { stdout: redaction.openStream(), stderr: redaction.openStream() };
  let output = '';
  let size = 0;
  const keep = (text: string) => {
    // Tested before the text is added, so the piece that crosses the limit is kept whole and the
    // next one is dropped.
    if (size < MAX_OUTPUT_SIZE) output += text;
    size += Buffer.byteLength(text);
  };
  const { outcome, code } = await startProgram({
    ...call,
    ...command,
    input: null,
    isWatched: true,
    onOutput(text, stream) {
      if (size < MAX_OUTPUT_SIZE) keep(redacted[stream].add(text));
    },
  }).finished;
  // Ending a stream can still yield text, which has to be added before the output is returned.
  for (const stream of Object.values(redacted)) keep(stream.end());
  return { outcome, code, output };
}
