import { type ChildProcess, spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { RunMark } from './listProcesses.ts';

/** A shorter run has ended by itself before a watcher would be ready. In milliseconds. */
const shortRun = 1000;

/** Has another process end a run, should this one be killed. The function answered ends the watch. */
export function watchRun(pid: number | undefined, mark: RunMark): () => void {
  let watcher: ChildProcess | undefined;
  const timer = setTimeout(() => {
    watcher = spawn(process.execPath, [fileURLToPath(new URL('./watcher.ts', import.meta.url))], {
      // What ends this process and its group is not to end it, too.
      detached: true,
      stdio: ['pipe', 'ignore', 'ignore'],
    });
    // Without a watcher, the run goes on all the same.
    watcher.on('error', () => {}).unref();
    watcher.stdin?.on('error', () => {}).write(JSON.stringify({ pid, mark }));
  }, shortRun);
  return () => {
    clearTimeout(timer);
    watcher?.kill('SIGKILL');
  };
}
