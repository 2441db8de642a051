/*
 * Checks the view of a bucket from two sides: the gallery with its thumbnails, and the messages
 * when AWS refuses a listing or the account is guarded against changes. Each test starts its own
 * AWS and app and shares nothing with the other. `await using` closes them in reverse order, the
 * app before the AWS it depends on.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import type { Fault } from '../aws/faults.ts';
import { startLocalAws } from '../aws/index.ts';
import { pictures } from '../aws/sampleData/pictures.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

it('shows pictures as thumbnails, small ones for large ones', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  const Body = await pictures['2026/Lofoten/First frost.png']!();
  await client.send(new PutObjectCommand({ Bucket: 'photos', Key: 'frost.png', Body }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await button(page, 'Select bucket: photos').click();
  await button(page, 'Gallery').click();
  const thumbnail = page.getByLabel('Open object frost.png').locator('img');
  // The natural size is that of the picture as delivered, whatever size the page draws it in. It
  // is known for certain only after decoding, so that is awaited first.
  const size = await thumbnail.evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    return [image.naturalWidth, image.naturalHeight];
  });
  expect(size).toEqual([256, 171]);
  await page.getByText('2 GETs').waitFor();
  await thumbnail.hover();
  const remove = button(page, 'Delete frost.png');
  // The button is in the page before it can be seen, so its opacity is what counts. Polling allows
  // for a gradual change.
  await expect.poll(() => remove.evaluate((shown) => getComputedStyle(shown).opacity)).toBe('1');
});

it('says what stands in the way of a listing, and goes on once that is gone', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  await client.send(new PutObjectCommand({ Bucket: 'photos', Key: 'sunset.txt', Body: 'red' }));
  const userDataDir = temporaryFolder();
  // Has to be in place before the app starts with this folder. The guard stays in the background
  // while the listings are tried, and matters only for the folder at the end.
  writeFileSync(
    join(userDataDir, 'zavu-2026-workbench.json'),
    JSON.stringify({ profileGuards: { demo: { readOnly: true, explicit: true } } }),
  );
  await using app = await launchApp({ userDataDir, env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await button(page, 'Select bucket: photos').click();
  const sunset = page.getByRole('row', { name: 'Open object sunset.txt' });
  await sunset.waitFor();

  // Each row has the fault, a piece of the advice that must appear, and the button that leads on.
  // The last fault has no status: the reply is cut off before its first byte, so the app sees a
  // broken connection and not an answer from AWS.
  const refusals: [fault: Fault, advice: string, wayOn: string][] = [
    [{ status: 403, code: 'AccessDenied' }, 'lacks the permission s3:ListBucket', 'Use another account'],
    [{ status: 400, code: 'ExpiredToken' }, 'sign-in has expired', 'Sign in again'],
    [{ status: 301, code: 'PermanentRedirect' }, 'is in another Region', 'Sign in again'],
    [{ cutReplyAfter: 0 }, 'AWS cannot be reached', 'TLS and proxy settings'],
  ];
  for (const [fault, advice, wayOn] of refusals) {
    // Only the listing of objects fails. The bucket itself can still be selected after the reload.
    const end = aws.fault({ operation: 'ListObjectsV2' }, fault);
    await page.reload();
    await button(page, 'Select bucket: photos').click();
    const refusal = page.getByRole('alert').filter({ hasText: advice });
    await refusal.getByRole('button', { name: wayOn }).waitFor();
    // The fault has to end before the button is pressed. The same view must then recover by
    // itself, without another reload.
    end();
    await refusal.getByRole('button', { name: 'Try again' }).click();
    await sunset.waitFor();
  }

  // Calls the page's api directly, past any button that the window might hide, so the refusal has
  // to come from behind the window.
  const createFolder = () =>
    page.evaluate(() => api.createFolder({ bucketName: 'photos', folderKey: 'new/' }));
  expect(await createFolder()).toMatchObject({ code: 'READ_ONLY_PROFILE' });
  await button(page, 'Allow changes for 15 minutes').click();
  // The button goes once changes are allowed, so the second attempt waits for that.
  await button(page, 'Allow changes for 15 minutes').waitFor({ state: 'detached' });
  expect(await createFolder()).toEqual({ success: true });
});
