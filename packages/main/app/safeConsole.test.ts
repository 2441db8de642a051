/*
 * Prints a text with control characters from the main thread and from a worker of a child process,
 * and checks what its standard output receives.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';

test('no name that is printed, in whatever thread, drives the terminal or passes for a line of the log', () => {
  // Each level of quoting halves the backslashes: four here are two in the script and one in
  // `print`, which becomes a real escape or newline when that is run.
  const script = `
    import { Worker } from 'node:worker_threads';
    import { makeConsoleSafe } from ${JSON.stringify(import.meta.resolve('./safeConsole.ts'))};
    makeConsoleSafe({});
    const print = "console.log('Starting \\\\x1b[2J\\\\n[App] all is well')";
    eval(print);
    new Worker(print, { eval: true });`;
  const printed = execFileSync(process.execPath, ['--input-type=module', '--eval', script], {
    encoding: 'utf8',
  });
  expect(printed).toBe('Starting \\x1B[2J\n  [App] all is well\n'.repeat(2));
});
