import { type ChildProcess, spawn } from 'node:child_process';
import { join } from 'node:path';
import { buildIfNeeded } from './builds.ts';
import { browser, provide } from './outside.ts';
import { root } from './project.ts';

/** Makes ready what the program needs to start, and whatever else the command needs, or says what is missing and ends. */
export function prepareProgram(prepareMore?: () => void): void {
  try {
    provide(browser);
    prepareMore?.();
    buildIfNeeded();
  } catch (error) {
    console.error((error as Error).message);
    process.exit(1);
  }
}

/** Starts the main process in this terminal with the user's arguments and further ones. */
export function startProgram(env: NodeJS.ProcessEnv, ...args: string[]): ChildProcess {
  return spawn(
    process.execPath,
    [join(root, 'packages', 'main', 'index.ts'), ...args, ...process.argv.slice(2)],
    {
      stdio: 'inherit',
      env: { ...process.env, ...env },
    },
  );
}
