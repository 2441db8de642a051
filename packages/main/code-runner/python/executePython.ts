import { randomBytes } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ExecutionResult } from '@corvane/bridge/code-runner/executionResult.ts';
import type { TimedExecution } from '../execution.ts';
import { OutputRedaction } from '../outputRedaction.ts';
import { type FinishedProgram, startProgram } from '../programs/runningProgram.ts';
import { RunFolder } from '../runFolder.ts';
import { joinOutput, NO_OUTPUT, RunOutput } from '../runOutput.ts';
import { summarizeScratchDir } from '../summarizeScratchDir.ts';
import { findInterpreter } from './findInterpreter.ts';
import { pythonEnvironment } from './pythonEnvironment.ts';

/** A script needs seconds to throw away a half upload, which costs money as long as it is there. */
const softStop = { signal: 'SIGINT', killAfter: 15_000 } as const;

/** Runs a script in a process of its own, with its keys and its folder, but all rights of the user. Never rejects. */
export async function executePython(execution: TimedExecution, python: string): Promise<ExecutionResult> {
  const start = Date.now();
  const result = await run(execution, python).catch((error: Error) => ({
    success: false,
    error: error.message,
  }));
  return { ...result, executionTime: Date.now() - start };
}

async function run(execution: TimedExecution, python: string): Promise<ExecutionResult> {
  const { code, credentials, timeout, signal } = execution;
  await using scratch = await orSay(
    'Failed to create scratch directory',
    RunFolder.create('mirelo-py-sandbox-'),
  );
  await scratch.addSample();
  // Python loads modules from the folder of the script: nobody else must be able to write there.
  await using sources = await orSay('Failed to write temporary file', RunFolder.create('mirelo-'));
  const source = join(sources.path, `mirelo-${randomBytes(16).toString('hex')}.py`);
  await orSay('Failed to write temporary file', writeFile(source, code, { mode: 0o600 }));

  const interpreter = await findInterpreter(python, scratch.path);
  const redaction = new OutputRedaction(credentials);
  const printed = new RunOutput(redaction);
  const ending = await startProgram({
    program: interpreter.program,
    args: [source],
    env: pythonEnvironment(execution, interpreter, scratch.path),
    ownFolder: scratch.path,
    timeLimit: timeout,
    softStop,
    isWatched: true,
    signal,
    input: null,
    onOutput: printed.add,
  }).finished;
  if (ending.outcome === 'not-started') return { success: false, error: explainLaunch(ending) };

  const { stdout, stderr } = printed.end();
  const listing = redaction.sanitizeOutput((await summarizeScratchDir(scratch.path)) ?? '');
  const error = explainFailure(ending, stderr, execution);
  if (error === undefined)
    return { success: true, output: joinOutput({ stdout, stderr }, listing) || NO_OUTPUT };
  // What the errors say is the reason already.
  const output = joinOutput({ stdout, stderr: ending.outcome === 'failed' ? '' : stderr }, listing);
  return { success: false, error, ...(output && { output }) };
}

/** Undefined when the script has succeeded. */
function explainFailure(
  { outcome, code }: FinishedProgram,
  stderr: string,
  { timeout, signal }: TimedExecution,
): string | undefined {
  if (outcome === 'succeeded') return undefined;
  if (outcome === 'timed-out') return `Execution timed out after ${timeout}ms`;
  if (outcome === 'stopped') return (signal.reason as Error).message;
  return stderr || `Process exited with code ${code}`;
}

function explainLaunch({ code }: FinishedProgram): string {
  console.error('[executePython] Process error:', code);
  return code === 'ENOENT'
    ? 'Python 3 is not installed or not found in PATH'
    : `Python could not be started (${code})`;
}

async function orSay<T>(failure: string, work: Promise<T>): Promise<T> {
  try {
    return await work;
  } catch (error) {
    throw new Error(`${failure}: ${(error as Error).message}`);
  }
}
