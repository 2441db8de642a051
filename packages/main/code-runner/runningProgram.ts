import { type ChildProcess, spawn } from 'node:child_process';

export interface ProgramCall {
  program: string;
  args: readonly string[];
  env: NodeJS.ProcessEnv;
  /** After this time, in milliseconds, the program is killed. */
  timeLimit: number;
  /** With more bytes than that on one of its two output streams it is killed too. */
  outputLimit: number;
  /** What it can read. */
  input?: string;
  /** Gets the output of both streams as it comes. */
  onOutput?(text: string): void;
}

export interface FinishedProgram {
  outcome: 'succeeded' | 'failed' | 'not-started' | 'timed-out' | 'too-much-output' | 'stopped';
  stdout: string;
  stderr: string;
  /** The exit code, or the system's name for why the program could not be started. */
  code: number | string | null;
  signal: NodeJS.Signals | null;
}

export interface RunningProgram {
  /** Never rejects. */
  finished: Promise<FinishedProgram>;
  stop(): void;
}

/** Starts a program without a shell. It and its children end when this process exits, but not when that is killed. */
export function startProgram(call: ProgramCall): RunningProgram {
  const { program, args, env, timeLimit, outputLimit, input, onOutput } = call;
  const hasGroup = process.platform !== 'win32';
  let child: ChildProcess;
  try {
    child = spawn(program, args, { env, detached: hasGroup, windowsHide: true });
  } catch (error) {
    // Thrown when the file is for another processor, for example. Most other reasons come as an event.
    const { code = null } = error as NodeJS.ErrnoException;
    const notStarted = { outcome: 'not-started', stdout: '', stderr: '', code, signal: null } as const;
    return { finished: Promise.resolve(notStarted), stop() {} };
  }
  const kill = () => {
    try {
      if (hasGroup && child.pid) process.kill(-child.pid, 'SIGKILL');
      else child.kill('SIGKILL');
    } catch {
      // The program has just ended by itself.
    }
  };
  let outcome: FinishedProgram['outcome'] | undefined;
  const end = (reason: FinishedProgram['outcome']) => {
    // Once it has ended, its number may be that of another program.
    if (outcome) return;
    outcome = reason;
    kill();
  };

  const output = { stdout: '', stderr: '' };
  for (const name of ['stdout', 'stderr'] as const) {
    let size = 0;
    // Without a free file handle there are no streams, and the event that says so is yet to come.
    child[name]?.setEncoding('utf8').on('data', (text: string) => {
      size += Buffer.byteLength(text);
      if (size > outputLimit) return end('too-much-output');
      output[name] += text;
      onOutput?.(text);
    });
  }
  // A program need not read what it is given.
  child.stdin?.on('error', () => {}).end(input);

  const timer = setTimeout(end, timeLimit, 'timed-out');
  process.once('exit', kill);
  const finished = new Promise<FinishedProgram>((resolve) => {
    const finish = (ending: Pick<FinishedProgram, 'outcome' | 'code' | 'signal'>) => {
      clearTimeout(timer);
      process.off('exit', kill);
      outcome ??= ending.outcome;
      resolve({ ...output, ...ending, outcome });
    };
    child.once('error', (error: NodeJS.ErrnoException) =>
      finish({ outcome: 'not-started', code: error.code ?? null, signal: null }),
    );
    child.once('close', (code, signal) =>
      finish({ outcome: code === 0 ? 'succeeded' : 'failed', code, signal }),
    );
  });
  return { finished, stop: () => end('stopped') };
}
