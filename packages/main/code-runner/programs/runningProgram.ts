import { type ChildProcess, spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { realpathSync } from 'node:fs';
import { setTimeout as delay, setImmediate as nextTurn } from 'node:timers/promises';
import { atExit } from './atExit.ts';
import type { RunMark } from './listProcesses.ts';
import { collectOutput, type OutputCall, type ProgramOutput } from './programOutput.ts';
import { RunProcesses } from './runProcesses.ts';
import { watchRun } from './watchRun.ts';

export interface ProgramCall extends OutputCall {
  program: string;
  args: readonly string[];
  env: NodeJS.ProcessEnv;
  /** The run's own folder, where it works. Whatever works there ends with the run, so no folder of the user's. */
  ownFolder?: string;
  /** Where it works when it has no folder of its own. */
  cwd?: string;
  /** After this time, in milliseconds, the program is ended. */
  timeLimit: number;
  /** Ends it with this signal, and kills it only when it still runs that many milliseconds later. */
  softStop?: { signal: NodeJS.Signals; killAfter: number };
  /** Stops it. */
  signal?: AbortSignal | undefined;
  /** What it can read. With null it waits for more until it ends. */
  input?: string | null;
  /** Another process watches over it, and ends it should this one be killed. */
  isWatched?: boolean;
  /** What it has started goes on after it, such as the user's browser. */
  leavesChildren?: boolean;
}

export interface FinishedProgram extends ProgramOutput {
  outcome: 'succeeded' | 'failed' | 'not-started' | 'timed-out' | 'too-much-output' | 'stopped';
  /** The exit code, or the system's name for why the program could not be started. */
  code: number | string | null;
  signal: NodeJS.Signals | null;
}

export interface RunningProgram {
  /** Never rejects. Nothing of the run is left then, not even children in sessions of their own. */
  finished: Promise<FinishedProgram>;
  stop(): void;
}

/** How long to wait for output that is held open by a process which could not be ended, in milliseconds. */
const patience = 1000;

/** Starts a program without a shell. It and its children end when this process exits. */
export function startProgram(call: ProgramCall): RunningProgram {
  if (call.signal?.aborted) return unstarted('stopped', null);
  let launched: Launched;
  try {
    launched = launch(call);
  } catch (error) {
    // Thrown when the file is for another processor, for example. Most other reasons come as an event.
    return unstarted('not-started', (error as NodeJS.ErrnoException).code ?? null);
  }
  return supervise(launched, call);
}

function unstarted(outcome: FinishedProgram['outcome'], code: string | null): RunningProgram {
  const finished = { outcome, stdout: '', stderr: '', code, signal: null };
  return { finished: Promise.resolve(finished), stop() {} };
}

interface Launched {
  child: ChildProcess;
  mark: RunMark;
}

function launch({ program, args, env, ownFolder, cwd }: ProgramCall): Launched {
  const value = randomBytes(16).toString('hex');
  const folder = ownFolder && realpathSync(ownFolder);
  const child = spawn(program, args, {
    env: { ...env, CORVANE_RUN: value },
    cwd: folder ?? cwd,
    detached: process.platform !== 'win32',
    windowsHide: true,
  });
  return { child, mark: { variable: `CORVANE_RUN=${value}`, folder } };
}

function supervise({ child, mark }: Launched, call: ProgramCall): RunningProgram {
  const { timeLimit, softStop, leavesChildren, input } = call;
  const processes = new RunProcesses(child, mark);
  const endProcesses = async () => (leavesChildren ? processes.signal('SIGKILL') : processes.end());
  let outcome: FinishedProgram['outcome'] | undefined;
  let killTimer: NodeJS.Timeout | undefined;
  const end = (reason: FinishedProgram['outcome']) => {
    if (outcome) return;
    outcome = reason;
    // On Windows each signal kills, and the program's children are found only while it runs.
    if (!softStop || process.platform === 'win32') return void endProcesses();
    processes.signal(softStop.signal);
    killTimer = setTimeout(() => void endProcesses(), softStop.killAfter);
  };
  const stop = () => end('stopped');
  const output = collectOutput(child, call, () => end('too-much-output'));
  // A program need not read what it is given.
  child.stdin?.on('error', () => {});
  if (input !== null) child.stdin?.end(input);

  const timer = setTimeout(end, timeLimit, 'timed-out');
  const endWatch = call.isWatched ? watchRun(child.pid, mark) : () => {};
  const forgetExit = atExit(() => (leavesChildren ? processes.signal('SIGKILL') : processes.endAtOnce()));
  call.signal?.addEventListener('abort', stop);

  const { promise: finished, resolve } = Promise.withResolvers<FinishedProgram>();
  const finish = (ending: Pick<FinishedProgram, 'outcome' | 'code' | 'signal'>) => {
    forgetExit();
    endWatch();
    call.signal?.removeEventListener('abort', stop);
    outcome ??= ending.outcome;
    resolve({ ...output, ...ending, outcome });
  };
  const closed = new Promise((resolveClosed) => child.once('close', resolveClosed));
  child.on('error', (error: NodeJS.ErrnoException) => {
    // It also comes when a running program could not be killed.
    if (child.pid) return;
    clearTimeout(timer);
    finish({ outcome: 'not-started', code: error.code ?? null, signal: null });
  });
  child.once('exit', async (code, signal) => {
    clearTimeout(timer);
    clearTimeout(killTimer);
    await endProcesses();
    // After the wait, what has arrived by then is still read.
    await Promise.race([closed, delay(patience, undefined, { ref: false }).then(() => nextTurn())]);
    child.stdout?.destroy();
    child.stderr?.destroy();
    finish({ outcome: code === 0 ? 'succeeded' : 'failed', code, signal });
  });
  return { finished, stop };
}
