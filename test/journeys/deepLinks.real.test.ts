import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { connect, mainPage } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

it('xdg-open brings a link to its folder, whatever the program is doing', async () => {
  await using aws = await startLocalAws();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
  for (const name of ['bees', 'dogs', 'owls'])
    await aws
      .client()
      .send(new PutObjectCommand({ Bucket: 'photos', Key: `my ${name}/${name}.jpg`, Body: name }));

  const folder = temporaryFolder();
  const dataFolder = join(folder, 'config', 'Corvane');
  /** Through which later launches reach the running program. */
  const doorFile = join(dataFolder, 'instance.json');
  const portFile = join(dataFolder, 'browser', 'DevToolsActivePort');
  const run = (program: string, ...args: string[]) => {
    const child = spawn(program, args, {
      env: {
        ...process.env,
        ...aws.env,
        XDG_CONFIG_HOME: join(folder, 'config'),
        XDG_DATA_HOME: join(folder, 'data'),
        XDG_CURRENT_DESKTOP: 'X-Generic',
        DISPLAY: ':99',
        BROWSER: 'false',
        CORVANE_DEMO_SESSION: '1',
        CORVANE_BROWSER_FLAGS:
          '--headless=new --screen-info={1600x1000} --remote-debugging-port=0 --force-prefers-reduced-motion',
      },
      stdio: ['ignore', 'pipe', 'ignore'],
      detached: true,
    });
    child.stdout.resume();
    onTestFinished(() => end(child));
    return child;
  };
  const start = () => run(process.execPath, join('scripts', 'run.mjs'), 'start');
  const openLink = (name: string) => run('xdg-open', `ondrith-corvane://bucket/photos?prefix=my+${name}%2F`);
  const nextWindow = async () => await mainPage(await connect(join(dataFolder, 'browser')));
  const shows = (page: Page, name: string) =>
    page.getByRole('row', { name: `Open object ${name}.jpg` }).waitFor();

  // The first start makes the program known to the system.
  const first = start();
  let page = await nextWindow();
  const defaults = join(folder, 'config', 'mimeapps.list');
  await expect
    .poll(() => existsSync(defaults) && readFileSync(defaults, 'utf8'))
    .toContain('x-scheme-handler/ondrith-corvane=');

  // Minimised.
  const browser = await page.context().newCDPSession(page);
  const { windowId } = await browser.send('Browser.getWindowForTarget');
  await browser.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } });
  openLink('bees');
  await shows(page, 'bees');
  await expect
    .poll(async () => (await browser.send('Browser.getWindowBounds', { windowId })).bounds.windowState)
    .toBe('normal');

  // Not running.
  await end(first);
  rmSync(portFile);
  const second = openLink('dogs');
  page = await nextWindow();
  await shows(page, 'dogs');

  // Starting.
  await end(second);
  rmSync(portFile);
  rmSync(doorFile);
  start();
  await expect.poll(() => existsSync(doorFile)).toBe(true);
  openLink('owls');
  await shows(await nextWindow(), 'owls');
  // Each was followed once.
  const checks = aws.requests('ListObjectsV2').filter(({ query }) => query['max-keys'] === '1');
  expect(checks.map(({ query }) => query.prefix)).toEqual(['my bees/', 'my dogs/', 'my owls/']);
});

/** Ends a program and all that it has started, and settles when they are gone. */
async function end(child: ChildProcess): Promise<void> {
  if (child.stdout!.closed) return;
  const closed = once(child, 'close');
  try {
    process.kill(-child.pid!, 'SIGTERM');
  } catch {
    // They have just ended by themselves.
  }
  await closed;
}
