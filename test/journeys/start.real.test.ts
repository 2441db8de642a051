/*
 * Launches the whole app and checks what only shows with real processes: the api in the window, a
 * second start, links that leave the app, a crash of the interface and a kill of the main process.
 * Each test has an app of its own, is driven through its page or a DevTools session, and judges by
 * page content, process output, files or the process list. Effects in other processes come late,
 * so they are polled for instead of read once.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Door } from '@corvane/bridge/door.ts';
import { createApi } from '@corvane/bridge/page/bridge.ts';
import type { Page } from 'playwright-core';
import { expect, it, vi } from 'vitest';
import { connect, launchApp } from '../support/launchApp.ts';
import { processesWith } from '../support/processesWith.ts';

it('gives the window its whole api', async () => {
  await using app = await launchApp();
  // With this signal any program of the user would open the debugger of the main process.
  app.main.kill('SIGUSR1');
  // Goes one level deep: a group gives `group.member`, a function just its name. Its source text
  // is also sent into the page, so it must not use anything from outside itself.
  const namesOf = (members: object) =>
    Object.entries(members).flatMap(([name, member]) =>
      typeof member === 'object' ? Object.keys(member).map((inner) => `${name}.${inner}`) : [name],
    );
  const found = await app.page.evaluate(`(${namesOf})(api)`);
  // The expected names come from the same `createApi` that the bridge exports. Its members are
  // only listed here, so a door with nothing but `on` is enough.
  expect(found).toEqual(namesOf(createApi({ on() {} } as unknown as Door)));
  expect(await app.page.evaluate(() => api.getAppVersion())).toMatch(/^\d+\.\d+\.\d+$/);
  // The error is turned into its message inside the page, so the refusal arrives as a plain value
  // to compare.
  expect(await app.page.evaluate(() => api.beginAccountLogin().catch((error: Error) => error.message))).toBe(
    'account login is not enabled',
  );
  const copied = await app.page.evaluate(() => api.writeClipboardText('s3://photos').then(() => 'copied'));
  expect(copied).toBe('copied');
  // Node announces an opened debugger on its output. This comes last, so that the signal has had
  // time to take effect.
  expect(app.main.output()).not.toMatch(/debugger|inspector/i);
});

it('shows the running window instead of starting twice', async () => {
  await using app = await launchApp();
  const browser = await app.context.newCDPSession(app.page);
  const { windowId } = await browser.send('Browser.getWindowForTarget');
  await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });

  // The same user data folder is what makes this a second start of the same app. It has to end by
  // itself with code 0 and no signal.
  const second = spawn(process.execPath, [
    join('packages', 'main', 'index.ts'),
    `--user-data-dir=${app.userDataDir}`,
  ]);
  expect(await once(second, 'exit')).toEqual([0, null]);
  await expect
    .poll(async () => (await browser.send('Browser.getWindowBounds', { windowId })).bounds.windowState)
    .toBe('normal');
});

it("opens allowed links with the system's own program, and nothing else", async () => {
  const folder = mkdtempSync(join(tmpdir(), 'corvane-opened-'));
  const opened = join(folder, 'opened');
  // Its folder comes first in `PATH`, so this script is run in place of the system's `xdg-open`.
  // It adds each link it gets to a file, one to a line.
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> ${opened}\n`, { mode: 0o755 });
  await using app = await launchApp({ env: { PATH: `${folder}:${process.env.PATH}` } });
  const follow = (href: string, target: string) =>
    app.page.evaluate(
      (link) => {
        const anchor = Object.assign(document.createElement('a'), link);
        document.body.append(anchor);
        anchor.click();
      },
      { href, target },
    );
  // The two links that must not open go first, so a wrong opening would have had the most time to
  // show up in the file.
  await follow('file:///etc/passwd', '');
  await follow('http://example.com/insecure', '_blank');
  await follow('https://example.com/docs', '');
  await follow('https://example.com/new', '_blank');
  // The programs may finish in either order, hence the sorting. The empty string comes from the
  // line end after the last link, and until the file exists the poll just sees `false`.
  await expect
    .poll(() => existsSync(opened) && readFileSync(opened, 'utf8').split('\n').sort())
    .toEqual(['', 'https://example.com/docs', 'https://example.com/new']);
  expect(app.page.url()).toBe('https://corvane.localhost/');
  expect(app.context.pages()).toHaveLength(1);
  rmSync(folder, { recursive: true });
});

it('shows the crash page when the interface dies, and leads back from it', async () => {
  await using app = await launchApp();
  await crash(app.page);
  // The old page object is of no use after the crash, so each attempt connects to the browser anew
  // and takes its first page, until that one shows a `data:` address.
  const page = await vi.waitFor(async () => {
    const [window] = (await connect(join(app.userDataDir, 'browser'))).pages();
    expect(window?.url()).toMatch(/^data:/);
    return window!;
  }, 10_000);
  expect(await page.getByRole('heading').textContent()).toBe('Corvane crashed');
  // The pattern fits the label both before and after the click. A locator searches again at each
  // use, so the full first label would no longer find the button once it says `Copied`.
  const copy = page.getByRole('button', { name: /Cop/ });
  await copy.click();
  await expect.poll(() => copy.textContent()).toBe('Copied');
  await page.getByRole('button', { name: 'Reload app' }).click();
  await page.waitForURL('https://corvane.localhost/');
  expect(await page.evaluate(() => api.getAppVersion())).toMatch(/^\d/);
  expect(app.main.output()).toContain('[Index] Renderer process gone:');
});

it('leaves no process behind, even when it is killed', async () => {
  // There is no `await using` here, as the test kills the app itself. It therefore also has to
  // remove the user data folder at the end.
  const app = await launchApp();
  const processes = () => processesWith(app.userDataDir);
  // Shows that the search does find the processes. Otherwise the empty list below would prove
  // nothing.
  expect(processes().length).toBeGreaterThan(1);
  // A process cannot catch this signal, so the main process gets no chance to end the others.
  app.main.kill('SIGKILL');
  await expect.poll(processes, { timeout: 10_000 }).toEqual([]);
  rmSync(app.userDataDir, { recursive: true });
});

async function crash(page: Page): Promise<void> {
  const session = await page.context().newCDPSession(page);
  // A crashed page may never answer, so nobody waits for this command. The `catch` keeps a late
  // rejection from failing the test run.
  session.send('Page.crash').catch(() => {});
}
