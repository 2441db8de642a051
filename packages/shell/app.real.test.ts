/*
 * Checks how the app quits by running small programs in a process of their own, since a real quit
 * ends the process it happens in. Each program prints what happens to it, and the tests compare
 * the printed lines in order. The first group lets a listener and then a window hold the quit back
 * before it goes through; the last test makes the listeners throw.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';

/** A program with one window, which writes down what happens to it. */
const program = `
  import { testWindows } from './test/support/testWindows.ts';
  import { App } from './packages/shell/app.ts';
  const { windows, open, profileFolder } = testWindows();
  const app = new App({ windows, args: [], userDataFolder: profileFolder });
  const window = await open();
  const note = (text) => console.log(text);
  const hold = (name) => (event) => { note(name + ' held'); event.preventDefault(); };
  app.once('before-quit', hold('quit'));
  await app.quit();
  window.once('close', hold('window'));
  await app.quit();
  app.on('before-quit', () => note('before'));
  app.on('last-moment', () => note('last'));
  process.on('exit', (code) => note('ended ' + code));
  note(window.isDestroyed ? 'gone' : 'open');
`;

// Both holds were set with once and are used up by the two quits in the program, so each ending
// here goes through: "before", "last", then exit code 0.
it.each([
  ['when asked to', 'await app.quit();'],
  ['when its last window is closed', 'await window.close();'],
  ['on a signal', 'process.kill(process.pid, "SIGTERM");'],
])('quits %s, unless it or a window holds that back', async (_name, end) => {
  expect(await run(program + end)).toEqual(['quit held', 'window held', 'open', 'before', 'last', 'ended 0']);
});

it('quits though everything that is told of it fails, in a program that outlives its faults', async () => {
  const faulty = `
    import { testWindows } from './test/support/testWindows.ts';
    import { App } from './packages/shell/app.ts';
    const { windows, open, profileFolder } = testWindows();
    const app = new App({ windows, args: [], userDataFolder: profileFolder });
    process.on('uncaughtException', ({ message }) => console.log(message));
    const fail = (name) => () => { throw new Error(name + ' failed'); };
    const window = await open();
    window.once('loaded', fail('loaded'));
    void window.load('/again');
    await new Promise((resolve) => process.once('uncaughtException', resolve));
    window.on('close', fail('close'));
    app.on('before-quit', fail('before'));
    app.on('last-moment', fail('last'));
    process.on('exit', fail('end'));
    await app.quit();
  `;
  // "loaded" comes first because the program waits for that error before it quits. The exit
  // listener throws too, but out of process.exit itself: App.exit catches that, logs it to stderr
  // and exits again, so "end failed" is not among these lines.
  expect(await run(faulty)).toEqual(['loaded failed', 'before failed', 'close failed', 'last failed']);
});

/** Runs a program that ends well, and answers the lines that it wrote. */
async function run(source: string): Promise<string[]> {
  // Serves as the child's TMPDIR, so that what it puts into the temporary folder goes away with
  // this one.
  const folder = mkdtempSync(join(tmpdir(), 'corvane-app-'));
  // Evaluated source resolves its relative imports against the working directory, which therefore
  // has to be the root, two folders up.
  const child = spawn(process.execPath, ['--input-type=module-typescript', '--eval', source], {
    cwd: join(import.meta.dirname, '..', '..'),
    env: { ...process.env, TMPDIR: folder },
  });
  let said = '';
  child.stdout.setEncoding('utf8').on('data', (text: string) => {
    said += text;
  });
  // Unlike "exit", "close" comes after the output streams have ended, so no line is missing. The
  // pair is exit code and signal: even after SIGTERM it is 0 and null, as the app handles the
  // signal itself.
  expect(await once(child, 'close')).toEqual([0, null]);
  rmSync(folder, { recursive: true });
  return said.trim().split('\n');
}
