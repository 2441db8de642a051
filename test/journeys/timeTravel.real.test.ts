/*
 * Drives the real app against a local S3 server to restore the folder plans/ to an earlier moment.
 * Both tests write a first state, note a moment, overwrite the folder as an encrypting program
 * would, and then restore through the window. The bucket is read directly before the damage and
 * after the restore, so the proof does not rest on what the window says. The second test kills the
 * program halfway and starts it again on the same user data.
 */
import { once } from 'node:events';
import {
  CreateBucketCommand,
  DeleteObjectCommand,
  GetObjectCommand,
  ListObjectsV2Command,
  ListObjectVersionsCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { nextSecond } from '../support/nextSecond.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'projects';
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const told = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();

/**
 * Versioning has to be on before the first put: S3 then keeps the overwritten and deleted
 * contents, which a restore to an earlier moment needs.
 */
async function makeBucket(client: S3Client): Promise<void> {
  await client.send(new CreateBucketCommand({ Bucket }));
  await client.send(
    new PutBucketVersioningCommand({ Bucket, VersioningConfiguration: { Status: 'Enabled' } }),
  );
}

const put = (client: S3Client, Key: string, Body: string | Uint8Array) =>
  client.send(new PutObjectCommand({ Bucket, Key, Body }));

/** All that the bucket holds now, byte for byte. */
async function look(client: S3Client): Promise<Record<string, string>> {
  // S3 leaves Contents out for an empty bucket, hence the default. One answer lists at most 1000
  // keys, far above the 40 used here.
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket }));
  const contents = Contents.map(async ({ Key = '' }) => {
    const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
    return [Key, await Body!.transformToString('base64')] as const;
  });
  return Object.fromEntries(await Promise.all(contents));
}

/** What the field for a moment takes: local time. */
function toField(moment: string): string {
  // Shifts the time by the zone's offset, so that the UTC text of the shifted date reads as local
  // time. In UTC+2 the offset is -120 minutes, so 10:00:00Z becomes 12:00:00Z, and the first 19
  // characters end in T12:00:00, without fraction or Z.
  const date = new Date(moment);
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 19);
}

/** Opens Time Travel for a folder, and goes to a moment. */
async function travel({ page }: RunningApp, folder: string, moment: string): Promise<void> {
  await press(page, `Select bucket: ${Bucket}`);
  await page.getByRole('row', { name: `Open folder ${folder}`, exact: true }).click();
  await press(page, 'More bucket actions');
  await page.getByRole('menuitem', { name: /^Time Travel/ }).click();
  await page.getByLabel('View bucket as it was at').fill(toField(moment));
  await press(page, 'Travel');
}

it('users bring a folder back to how it was, byte for byte, and nothing beside it', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await makeBucket(client);
  await put(client, 'plans/budget.csv', 'year,sum\n2026,12');
  // These bytes are not valid UTF-8 and hold a zero and a line break, so any handling as text on
  // the way would change them.
  await put(client, 'plans/logo.png', Buffer.from([0x89, 0, 0xff, 13, 10, 0]));
  await put(client, 'plans/old/offer.txt', 'an offer');
  await put(client, 'notes.txt', 'first');
  const before = await look(client);
  // The field holds whole seconds, so the moment must part the good writes above from the bad ones
  // below by more than milliseconds.
  const moment = await nextSecond();
  await put(client, 'plans/budget.csv', 'encrypted');
  await put(client, 'plans/logo.png', 'encrypted');
  // Without a version id this adds a delete marker, and the offer stays as an older version to
  // bring back.
  await client.send(new DeleteObjectCommand({ Bucket, Key: 'plans/old/offer.txt' }));
  await put(client, 'plans/READ ME.txt', 'pay');
  await put(client, 'notes.txt', 'second');

  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await travel(app, 'plans/', moment);
  await page.getByRole('row', { name: /^old\// }).waitFor();
  await press(page, "Restore 'plans/' to this point");
  await page.getByRole('row', { name: /READ ME\.txt/ }).waitFor();
  await press(page, 'Confirm restore');
  await approveCosts(page);
  // Restored are budget.csv, logo.png and old/offer.txt; READ ME.txt did not exist at the moment
  // and is marked deleted. notes.txt lies outside the folder and is not counted.
  await told(page, 'Restore complete. Restored 3; marked deleted 1.');

  // notes.txt keeps its second content, which shows that the restore stayed within plans/.
  const restored = { ...before, 'notes.txt': Buffer.from('second').toString('base64') };
  expect(await look(client)).toEqual(restored);
  const { Versions = [] } = await client.send(
    new ListObjectVersionsCommand({ Bucket, Prefix: 'plans/READ ME.txt' }),
  );
  // Versions does not include delete markers. The one entry left shows that the file was hidden
  // and not erased for good.
  expect(Versions).toHaveLength(1);
  await press(page, 'Done');
  await page.keyboard.press('Escape');
  await page.getByRole('row', { name: 'Open folder old/', exact: true }).waitFor();
  // count() does not wait, so the row above must have appeared first; otherwise a list still
  // loading would pass as well.
  expect(await page.getByRole('row', { name: /READ ME/ }).count()).toBe(0);
});

it('a restore asks before the window closes, and one that was killed is completed by the next', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await makeBucket(client);
  // Twenty files to bring back and twenty .locked files to hide make the 40 steps in the progress
  // text below.
  const keys = Array.from({ length: 20 }, (_, index) => `plans/${index}.txt`);
  await Promise.all(keys.map((key) => put(client, key, `first ${key}`)));
  const before = await look(client);
  const moment = await nextSecond();
  await Promise.all(keys.map((key) => put(client, key, 'encrypted')));
  await Promise.all(keys.map((key) => put(client, `${key}.locked`, 'pay')));

  // Both launches share this folder, so the second program finds what the first one left on disk.
  const userDataDir = temporaryFolder();
  const launch = () => launchApp({ userDataDir, env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const restore = async (app: RunningApp) => {
    await travel(app, 'plans/', moment);
    await press(app.page, "Restore 'plans/' to this point");
    await press(app.page, 'Confirm restore');
    await approveCosts(app.page);
  };
  const first = await launch();
  // Ten copies go through and later ones wait on a promise that never settles, which holds the
  // restore at 10 of 40 for as long as the test needs.
  const isFree = aws.fault('CopyObject', { after: 10, delay: new Promise(() => {}) });
  await restore(first);
  await told(first.page, /Restoring 10\/40/);
  // Listens before the close, or the question could open unnoticed. With runBeforeUnload the page
  // may object to closing, and close() does not wait for the outcome.
  const question = first.context.waitForEvent('page');
  await first.page.close({ runBeforeUnload: true });
  await (await question).getByText(/There are active restores\./).waitFor();
  await (await question).getByRole('button', { name: 'Cancel' }).click();
  const ended = once(first.main, 'exit');
  first.main.kill('SIGKILL');
  await ended;
  // Lifted after the process has gone, so the first run cannot get past its tenth copy.
  isFree();

  await using second = await launch();
  await restore(second);
  // The counts are left open here, since part of the work was done by the killed run.
  await told(second.page, /^Restore complete\./);
  expect(await look(client)).toEqual(before);
});
