import { spawn } from 'node:child_process';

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

/** Starts a program without a shell. It ends with this process at the latest, and its own children with it. */
export function startProgram(call: ProgramCall): RunningProgram {
  const { program, args, env, timeLimit, outputLimit, input, onOutput } = call;
  const hasGroup = process.platform !== 'win32';
  const child = spawn(program, args, { env, detached: hasGroup, windowsHide: true });
  const kill = () => {
    try {
      if (hasGroup && child.pid) process.kill(-child.pid, 'SIGKILL');
      else child.kill('SIGKILL');
    } catch {
      // It has just ended by itself.
    }
  };
  let endedFor: FinishedProgram['outcome'] | undefined;
  const end = (reason: FinishedProgram['outcome']) => {
    endedFor ??= reason;
    kill();
  };

  const output = { stdout: '', stderr: '' };
  for (const name of ['stdout', 'stderr'] as const) {
    let size = 0;
    child[name].setEncoding('utf8').on('data', (text: string) => {
      size += Buffer.byteLength(text);
      if (size > outputLimit) return end('too-much-output');
      output[name] += text;
      onOutput?.(text);
    });
  }
  // It need not read what it is given.
  child.stdin.on('error', () => {}).end(input);

  const timer = setTimeout(end, timeLimit, 'timed-out');
  process.once('exit', kill);
  const finished = new Promise<FinishedProgram>((resolve) => {
    const finish = (ending: Pick<FinishedProgram, 'outcome' | 'code' | 'signal'>) => {
      clearTimeout(timer);
      process.off('exit', kill);
      resolve({ ...output, ...ending });
    };
    child.once('error', (error: NodeJS.ErrnoException) =>
      finish({ outcome: 'not-started', code: error.code ?? null, signal: null }),
    );
    child.once('close', (code, signal) =>
      finish({ outcome: endedFor ?? (code === 0 ? 'succeeded' : 'failed'), code, signal }),
    );
  });
  return { finished, stop: () => end('stopped') };
}
