/*
 * Plays a film in a real browser from the address of the app's local proxy, with S3 rigged so that
 * a read from the start of the film stalls. Winding forward therefore works only if the proxy
 * passes on requests for later ranges. Closing the preview has to end the proxy.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { chromium } from 'playwright-core';
import { expect, it } from 'vitest';
import { findBrowser } from '../../packages/shell/browser/findBrowser.ts';
import { type AwsRequest, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp } from '../support/launchApp.ts';

it('a film plays in a browser and can be wound forward, until its preview is closed', async () => {
  await using aws = await startLocalAws();
  const film = { Bucket: 'films', Key: 'film.webm', ContentType: 'video/webm' };
  // Of one minute.
  const content = readFileSync(join(import.meta.dirname, 'film.webm'));
  await aws.client().send(new CreateBucketCommand(film));
  await aws.client().send(new PutObjectCommand({ ...film, Body: content }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await page.getByRole('button', { name: 'Select bucket: films' }).click();
  await page.getByRole('row', { name: 'Open object film.webm' }).click();
  await page.getByRole('button', { name: 'Start local proxy' }).click();
  await approveCosts(page);
  const address = await page.getByLabel('Local proxy URL').inputValue();

  // Who begins at the beginning gets a quarter of it, and then waits for ever.
  const isBeginning = ({ headers: { range = '' } }: AwsRequest) => !/^bytes=[1-9]/.test(range);
  // A request without a range, or with 'bytes=0-', is cut after 60,000 bytes and hangs. One such
  // as 'bytes=500000-' is answered in full.
  aws.fault(isBeginning, { cutReplyAfter: 60_000, freeze: true });
  await using browser = await chromium.launch({ executablePath: findBrowser() });
  const tab = await browser.newPage();
  // Waits only for the reply to begin, since the stalled film may keep the page from ever
  // finishing to load.
  await tab.goto(address, { waitUntil: 'commit' });
  const player = tab.locator('video');
  const playFrom = async (seconds: number) => {
    await player.evaluate((video: HTMLVideoElement, time) => {
      // Browsers may refuse to start a film with sound when nobody has clicked on the page.
      video.muted = true;
      video.currentTime = time;
      return video.play();
    }, seconds);
    await expect
      .poll(() => player.evaluate((video: HTMLVideoElement) => video.currentTime))
      .toBeGreaterThan(seconds);
  };
  await playFrom(0);
  // Near the end of the minute, far beyond the part that was let through.
  await playFrom(55);

  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click();
  // Gives the status while the proxy answers, and otherwise the code of the network error, which
  // `fetch` keeps in `cause`.
  const answer = () =>
    fetch(address).then(
      ({ status }) => status,
      ({ cause }) => cause.code,
    );
  await expect.poll(answer).toBe('ECONNREFUSED');
});
