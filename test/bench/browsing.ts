/*
 * Measures how quickly the program opens folders, scrolls and lists a million keys, with the SDK's
 * times for the same listings beside it. Each delay gets a server, a client and an app of its own,
 * so nothing loaded in one pass helps the next. The measurements drive one page by clicks and
 * depend on where it stands: measureFolders begins and ends at the top of the bucket, from where
 * measureMillions goes on.
 */
import { S3Client } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import type { BucketContent } from './bucket.ts';
import { median, printFrames, printTimes } from './figures.ts';
import { openFolder, openFolderByHand } from './folderOpening.ts';
import { atStartOf, listInProgram, listWithSdk } from './paging.ts';
import { scrollBy } from './scrolling.ts';
import { startServerThread } from './serverThread.ts';

const bucketName = 'bench';
const folders = Array.from({ length: 10 }, (_, index) => `${index}/`);
const groups = ['a/', 'b/', 'c/'];
/**
 * Kept out of the other groups, so the presses by hand also meet folders that were not opened
 * before.
 */
const groupForHand = 'd/';

/** Folders in folders, so that all are in sight when they are to be clicked. */
const content: BucketContent = Object.fromEntries([
  ...[...groups, groupForHand].flatMap((group) =>
    folders.map((folder) => [`thousands/${group}${folder}`, 1000]),
  ),
  ...folders.map((folder) => [`millions/${folder}`, 1_000_000]),
]);

// Measures the program beside the bare SDK, on a server that answers at once and on one as far as a near Region.
console.log(`
Corvane and the AWS SDK's bare client take turns at a small S3 server on this computer. Opening a folder is timed
from the click to the frame that shows its first files (the median of 10 to 30), and for the SDK to the answer with
1,000 keys. A screen draws a frame every 16.7 ms. Other programs that run meanwhile spoil the figures.`);
for (const delay of [0, 30]) {
  console.log(delay ? `\nA server ${delay} ms away, as a near Region is` : '\nA server that answers at once');
  await using server = await startServerThread({ delay, buckets: { [bucketName]: content } });
  const client = new S3Client({ ...server, forcePathStyle: true });
  // The app closes at the end of this block, then the client is destroyed, and the server goes
  // last, so nobody loses it while still asking.
  try {
    await using app = await launchApp();
    await signInToServer(app.page, server);
    await openBucket(app.page, bucketName);
    await measureFolders(app.page, client);
    await measureMillions(app.page, client);
  } finally {
    client.destroy();
  }
}

async function measureFolders(page: Page, client: S3Client): Promise<void> {
  const first: number[] = [];
  const again: number[] = [];
  const sdk: number[] = [];
  // Three groups of ten folders give 30 values for each median. Program and SDK alternate folder
  // by folder, so a slow moment of the computer touches both.
  for (const group of groups) {
    await enter(page, 'thousands/');
    await enter(page, group);
    for (const folder of folders) {
      first.push(await openFolder(page, folder));
      await goUp(page);
      // The same folder straight after leaving it, so this shows what the program gains from
      // having just listed it.
      again.push(await openFolder(page, folder));
      await goUp(page);
      sdk.push(await warmListing(client, `thousands/${group}${folder}`));
    }
    // Two steps, out of the group and out of "thousands/", because the next round enters both
    // again.
    await goUp(page);
    await goUp(page);
  }
  printTimes('Opening a folder of 1,000 keys', median(first), median(sdk));
  printTimes('Opening it again', median(again));

  const byHand: number[] = [];
  await enter(page, 'thousands/');
  await enter(page, groupForHand);
  for (const folder of folders) {
    byHand.push(await openFolderByHand(page, folder));
    await goUp(page);
  }
  // Back to the top of the bucket, where measureMillions expects to find "millions/".
  await goUp(page);
  await goUp(page);
  printTimes('Opening one by hand: from the release of an 80 ms press', median(byHand));
}

async function measureMillions(page: Page, client: S3Client): Promise<void> {
  const first: number[] = [];
  const sdk: number[] = [];
  await enter(page, 'millions/');
  for (const folder of folders) {
    first.push(await openFolder(page, folder));
    sdk.push(await warmListing(client, `millions/${folder}`));
    // The last folder stays open, since the scrolling below needs its million rows.
    if (folder !== folders.at(-1)) await goUp(page);
  }
  printTimes('Opening a folder of 1,000,000 keys', median(first), median(sdk));

  printFrames('Scrolling down while the rows are loaded', await scrollBy(page, 20_000));
  printFrames('Scrolling up again', await scrollBy(page, -20_000));

  // Both listings start from the same place and take turns of 100 pages. At 1,000 keys a page, a
  // million keys take ten turns each.
  let program = atStartOf(bucketName, 'millions/0/');
  let bare = program;
  do {
    program = await listInProgram(page, program, 100);
    bare = await listWithSdk(client, bare, 100);
  } while (program.continuationToken);
  // The loop watches only the program's token, so this makes sure that both got equally far; times
  // for unequal work would say nothing.
  if (program.keys !== bare.keys)
    throw new Error(`The program listed ${program.keys} keys, not ${bare.keys}.`);
  printTimes('Listing 1,000,000 keys to the end, 1,000 by 1,000', program.time, bare.time);
}

/** The time that the SDK takes for a folder's first 1,000 keys, asked for the second time. */
async function warmListing(client: S3Client, prefix: string): Promise<number> {
  // Asked once untimed, so that one-off costs such as setting up a connection stay out of the
  // figure.
  await listWithSdk(client, atStartOf(bucketName, prefix), 1);
  return (await listWithSdk(client, atStartOf(bucketName, prefix), 1)).time;
}

async function enter(page: Page, folder: string): Promise<void> {
  // Without exact, Playwright would also accept rows whose name merely contains this text.
  await page.getByRole('row', { name: `Open folder ${folder}`, exact: true }).click();
}

async function goUp(page: Page): Promise<void> {
  // Only the beginning of the name is fixed, because the rest depends on the folder above.
  await page.getByRole('button', { name: /^Up to/ }).click();
}
