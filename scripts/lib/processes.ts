import { spawn } from 'node:child_process';

/** Calls back on each signal that asks this process to end, in place of ending it. */
export function onEndSignal(callback: (signal: NodeJS.Signals) => void): void {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, callback);
}

/** Runs a command in this terminal until it ends, and leaves none of the processes that it started behind. */
export function runWhole([program = '', ...args]: string[]): Promise<number> {
  // A process group of its own can be ended as a whole; Windows has none.
  const grouped = process.platform !== 'win32';
  const child = spawn(program, args, { stdio: ['ignore', 'inherit', 'inherit'], detached: grouped });
  const end = () => {
    try {
      process.kill(grouped ? -child.pid! : child.pid!, 'SIGKILL');
    } catch {
      // All of them have ended already.
    }
  };
  onEndSignal(end);
  return new Promise((resolve, reject) => {
    child.on('error', reject).on('exit', (code) => {
      end();
      resolve(code ?? 1);
    });
  });
}
