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

it.each([
  ['when asked to', 'await app.quit();'],
  ['when its last window is closed', 'await window.close();'],
  ['on a signal', 'process.kill(process.pid, "SIGTERM");'],
])('quits %s, unless it or a window holds that back', async (_name, end) => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-app-'));
  const child = spawn(process.execPath, ['--input-type=module-typescript', '--eval', program + end], {
    cwd: join(import.meta.dirname, '..', '..'),
    env: { ...process.env, TMPDIR: folder },
  });
  let said = '';
  child.stdout.setEncoding('utf8').on('data', (text: string) => {
    said += text;
  });
  expect(await once(child, 'close')).toEqual([0, null]);
  expect(said.trim().split('\n')).toEqual(['quit held', 'window held', 'open', 'before', 'last', 'ended 0']);
  rmSync(folder, { recursive: true });
});
