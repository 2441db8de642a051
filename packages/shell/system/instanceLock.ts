import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { DatabaseSync } from 'node:sqlite';
import { setTimeout as sleep } from 'node:timers/promises';
import { handOverLaunch, type OnLaunch, takeLaunches } from './launchHandOver.ts';

interface InstanceLockOptions {
  /** This launch's arguments and working folder, for the instance that runs already. */
  args: string[];
  cwd: string;
  /** Called in the first instance with those of every later launch. */
  onSecondLaunch: OnLaunch;
  /** How long the running instance may take to answer, in milliseconds. */
  timeout?: number;
}

/** Whether this is the one instance for its folder; it stays that until `release` or the process's end. */
type InstanceLock = { first: true; release(): void } | { first: false };

/**
 * Makes this process the one running instance for a user-data folder, or hands its launch to the one that is.
 * An instance that runs but does not answer is an error.
 */
export async function acquireInstanceLock(
  folder: string,
  { args, cwd, onSecondLaunch, timeout = 10_000 }: InstanceLockOptions,
): Promise<InstanceLock> {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  for (const end = Date.now() + timeout; ; await sleep(20)) {
    const unlock = lock(join(folder, 'instance.lock'));
    if (unlock) return becomeFirst(folder, onSecondLaunch, unlock);
    // The other one may be just starting, or just ending: then one of the next tries succeeds.
    const left = end - Date.now();
    if (left <= 0) throw new Error('The program is already running, but it does not answer.');
    if (await handOverLaunch(folder, { args, cwd, timeout: left })) return { first: false };
  }
}

async function becomeFirst(folder: string, onLaunch: OnLaunch, unlock: () => void): Promise<InstanceLock> {
  try {
    const stop = await takeLaunches(folder, onLaunch);
    return {
      first: true,
      release() {
        stop();
        unlock();
      },
    };
  } catch (error) {
    unlock();
    throw error;
  }
}

/** The open lock files. A database that nothing refers to would be closed, and its lock lost. */
const held = new Set<DatabaseSync>();

const SQLITE_BUSY = 5;

/**
 * Locks a file for this process, or returns nothing when another one has it. The system drops the lock with
 * the process, however that ends. SQLite is the one way to such a lock that Node.js has on every system.
 */
function lock(path: string): (() => void) | undefined {
  const file = new DatabaseSync(path, { timeout: 0 });
  try {
    file.exec('BEGIN EXCLUSIVE');
  } catch (error) {
    file.close();
    if ((error as { errcode?: number }).errcode === SQLITE_BUSY) return undefined;
    throw error;
  }
  held.add(file);
  return () => {
    held.delete(file);
    file.close();
  };
}
