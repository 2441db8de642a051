/*
 * Starts the whole program and lets its main process fail, once by an exception thrown on a signal
 * and once by a module that does not load. The failing code comes in through the environment, so
 * the program runs as it is. The tests then look at the boxes, the clipboard, the log file and the
 * exit code.
 */
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { launchApp } from '../../../../test/support/launchApp.ts';

/** Runs beside the program in its main process, and fails there on a signal. */
const sabotage = `
  process.on('SIGUSR2', () => {
    throw new Error('password=hunter2 opens nothing');
  });
`;
/**
 * The script is encoded because blanks separate the options in NODE_OPTIONS, and a bare script
 * would fall apart there.
 */
const running = (script: string) => ({
  NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(script)}`,
});

it('goes on after an uncaught exception, of which the user is told once and can copy a report', async () => {
  await using app = await launchApp({
    env: running(sabotage),
    dialogs: [{ press: 'Copy diagnostics' }, { press: 'OK' }],
  });
  // The dot stops at the end of a line, so this gives the head of each logged error without its
  // stack.
  const logged = () =>
    readFileSync(join(app.userDataDir, 'logs', 'main.log'), 'utf8').match(/main\/uncaughtException.*/g);
  const entry = 'main/uncaughtException: Error: password=[redacted] opens nothing';

  // The waiting begins before the signal, or the box could open unnoticed.
  const asked = app.context.waitForEvent('page');
  app.main.kill('SIGUSR2');
  await (await asked).waitForEvent('close');
  const told = await app.context.waitForEvent('page');
  await told.getByText('Diagnostics copied to the clipboard.').waitFor();
  await told.waitForEvent('close');
  await app.context.grantPermissions(['clipboard-read']);
  const report = await app.page.evaluate<string>('navigator.clipboard.readText()');
  expect(report).toMatch(/^Corvane diagnostics\nGenerated: /);
  // Only the first colon is replaced, which turns the log's “main/uncaughtException: Error” into
  // the report's “[main/uncaughtException] Error”.
  expect(report).toContain(`[${entry.replace(':', ']')}`);
  expect(report).not.toContain('hunter2');

  // The second failure is logged like the first, but the main window remains the only page.
  app.main.kill('SIGUSR2');
  await expect.poll(logged).toEqual([entry, entry]);
  expect(await app.page.evaluate(() => api.getAppVersion())).toMatch(/^\d/);
  expect(app.context.pages()).toHaveLength(1);

  // The program quits all the same when something fails meanwhile.
  app.main.kill('SIGTERM');
  // This failure comes while the program is ending, and must change neither the exit code nor open
  // a box that holds up the end.
  app.main.kill('SIGUSR2');
  expect(await once(app.main, 'exit')).toEqual([0, null]);
});

it('tells the user when the program is damaged, in place of a window that vanishes', async () => {
  const damage = `
    import { registerHooks } from 'node:module';
    registerHooks({
      resolve(name, context, next) {
        if (name === './features.ts') throw new Error('Not a module');
        return next(name, context);
      },
    });
  `;
  await using app = await launchApp({ env: running(damage) });
  // The box can stand before the test has found the main window, so either may be `app.page`.
  const texts = () => Promise.all(app.context.pages().map((page) => page.textContent('body')));
  await expect.poll(async () => (await texts()).join()).toContain('Error: Not a module');
});
