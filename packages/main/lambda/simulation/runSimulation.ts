import { mkdir, readFile, realpath, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { SimulationResult } from '@corvane/bridge/lambda/simulation.ts';
import { RunFolder, type SandboxedProgram, startProgram, whyNotStarted } from '../../code-runner/index.ts';
import { type JournalRecord, type ObjectFixture, projectFiles } from './journalRecord.ts';

export interface SimulationInput {
  payload: unknown;
  /** In milliseconds: 5,000 unless given, from 100 to 30,000. */
  timeoutMs?: number | undefined;
  fixtures?: ObjectFixture[] | undefined;
  environment?: Record<string, unknown> | undefined;
}

/** How the handlers of a language are run. */
interface Runner {
  /** Begins the name of the simulation's folder. */
  folderName: string;
  handlerFile: string;
  /** What the handler finds in its environment in any case. */
  environment: Record<string, string>;
  /** What runs it, for users. */
  interpreter: 'Node.js' | 'Python';
  /** What the process is named when it has ended without an answer. */
  label: string;
  /** How long to wait beyond the time limit, in milliseconds, for a program that keeps to it by itself. */
  patience: number;
  /** Answers how to start the program, in the folder named. */
  prepare(folder: string, timeLimit: number): Promise<SandboxedProgram & { env?: NodeJS.ProcessEnv }>;
}

/** In bytes. */
const longestSource = 2 * 1024 * 1024;
/** In milliseconds, until a handler begins. */
const timeToStart = 20_000;
/** In characters, of all that was printed. */
const longestOutput = 1_000_000;
const longestReason = 5000;

/** Runs a handler once in a process of its own, which goes with all that it has started and written. */
export async function runSimulation(
  source: string,
  { payload, timeoutMs, fixtures = [], environment = {} }: SimulationInput,
  runner: Runner,
): Promise<SimulationResult> {
  const timeLimit = Math.min(Math.max(timeoutMs ?? 5000, 100), 30_000);
  if (Buffer.byteLength(source) > longestSource)
    return { success: false, logs: [], error: 'Simulation source exceeds 2 MB.', durationMs: 0 };
  await using folder = await RunFolder.create(runner.folderName);
  const path = await realpath(folder.path);
  const write = (name: string, text: string) => writeFile(join(path, name), text);
  await Promise.all([
    write(runner.handlerFile, source),
    write(projectFiles.payload, JSON.stringify(payload ?? null)),
    write(projectFiles.fixtures, JSON.stringify(fixtures)),
    write(
      projectFiles.environment,
      JSON.stringify({ ...sandboxEnvironment(environment), ...runner.environment }),
    ),
    write(projectFiles.journal, ''),
    mkdir(join(path, projectFiles.temporary)),
  ]);
  const { env = {}, ...program } = await runner.prepare(path, timeLimit);

  const start = Date.now();
  const printed = { stdout: '', stderr: '' };
  let timer: NodeJS.Timeout | undefined;
  const running = startProgram({
    ...program,
    env,
    ownFolder: path,
    isWatched: true,
    timeLimit: timeToStart + timeLimit + runner.patience,
    onOutput(text, stream) {
      // The first thing that it prints says that the handler begins.
      timer ??= setTimeout(running.stop, timeLimit + runner.patience);
      if (printed[stream].length < longestOutput) printed[stream] += text.slice(0, longestOutput);
    },
  });
  const { outcome, code, signal } = await running.finished;
  clearTimeout(timer);

  // The handler may have removed all that is in its folder.
  const journal = await readFile(join(path, projectFiles.journal), 'utf8').catch(() => '');
  const { end, logs, writes } = readJournal(journal);
  const whole = {
    logs: [...logs, ...toLines(printed.stdout), ...toLines(printed.stderr).map((line) => `[stderr] ${line}`)],
    writes,
  };
  if (end) return { ...end, ...whole };
  const failed = { success: false, ...whole, durationMs: Date.now() - start };
  if (outcome === 'not-started') return { ...failed, error: whyNotStarted(program.program, code) };
  const reason = printed.stderr.trim().slice(-longestReason);
  if (!printed.stdout) {
    const why = reason || (outcome === 'failed' ? `it ends with ${code ?? signal}` : 'it does not answer');
    return { ...failed, error: `${runner.interpreter} does not start on this computer: ${why}` };
  }
  if (outcome === 'stopped' || outcome === 'timed-out')
    return { ...failed, error: `Simulation exceeded ${timeLimit} ms.`, timedOut: true };
  return { ...failed, error: reason || `${runner.label} exited with code ${code ?? signal}.` };
}

/** The variables that a handler may have: none that leads to the user's keys. */
export function sandboxEnvironment(environment: Record<string, unknown>): Record<string, string> {
  const allowed = Object.entries(environment).filter(
    (entry): entry is [string, string] =>
      /^(?!AWS_)[A-Za-z_]\w*$/.test(entry[0]) && typeof entry[1] === 'string',
  );
  return Object.fromEntries(allowed);
}

function toLines(printed: string): string[] {
  const lines = printed.split(/\r?\n/).filter(Boolean);
  return printed.length < longestOutput ? lines : [...lines, 'What else was printed is left out.'];
}

function readJournal(text: string) {
  const records = text.split('\n').flatMap(readRecord);
  return {
    logs: records.flatMap((record) => ('log' in record ? record.log : [])),
    writes: records.flatMap((record) => ('write' in record ? record.write : [])),
    end: records.find((record) => 'end' in record)?.end,
  };
}

/** The last line may have been cut off with the program. */
function readRecord(line: string): JournalRecord[] {
  try {
    return [JSON.parse(line)];
  } catch {
    return [];
  }
}
