import { spawn } from 'node:child_process';

export interface RunOptions {
  /** For a program that reads its command line in its own way: Windows gets the arguments unquoted. */
  verbatim?: boolean;
  /** For a program whose exit code says nothing. */
  anyExitCode?: boolean;
}

/** Starts a program that opens something for the user. Rejects with a sentence when it fails. */
export type RunProgram = (program: string, args: string[], options?: RunOptions) => Promise<void>;

/** A program that still runs after this time, in milliseconds, has opened and stays for the user. */
const OPENED_AFTER = 2000;

/** Runs a real program, which neither keeps this process alive nor ends with it. */
export const runProgram: RunProgram = (program, args, { verbatim = false, anyExitCode = false } = {}) =>
  new Promise((resolve, reject) => {
    const child = spawn(program, args, {
      stdio: 'ignore',
      // On Windows this would open a console window, and a program outlives its parent there anyway.
      detached: process.platform !== 'win32',
      windowsVerbatimArguments: verbatim,
    });
    child.unref();
    const opened = setTimeout(resolve, OPENED_AFTER).unref();
    child
      .on('error', (cause) => reject(new Error(`The program ${program} could not be started.`, { cause })))
      .on('exit', (code) => {
        clearTimeout(opened);
        if (code === 0 || anyExitCode) resolve();
        else reject(new Error(`The program ${program} could not open it (exit code ${code}).`));
      });
  });
