/*
 * Checks that the app can search a bucket by an index read from S3 Inventory reports, and that
 * this index outlasts a restart and a kill. `furnish` fills the bucket and delivers a report,
 * `openIndex` leads to the place where the app reads it, and `fact` picks out what the app then
 * says about it. Each test furnishes the bucket itself and takes a new user data folder, so it
 * starts without an index; a second launch with the same folder shows what was kept.
 */
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  PutBucketInventoryConfigurationCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { deliverInventory } from '../aws/inventory.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { dropFiles } from '../support/dropFiles.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'films' } });
const client = aws.client();
const env = { ...aws.env, CORVANE_DEMO_SESSION: '1' };

/**
 * Must run before the index is opened, as it delivers the report that the app is to read. The
 * reports go to a bucket of their own, so reading them does not count as a request to films.
 */
async function furnish(): Promise<void> {
  const keys = [
    '2026/Summer party/beach + sun.mov',
    '2026/Summer party/rain.mov',
    '2026/notes.txt',
    'readme.md',
  ];
  for (const Key of keys) await client.send(new PutObjectCommand({ Bucket: 'films', Key, Body: Key }));
  await client.send(new CreateBucketCommand({ Bucket: 'reports' }));
  const put = new PutBucketInventoryConfigurationCommand({
    Bucket: 'films',
    Id: 'everything',
    InventoryConfiguration: {
      Id: 'everything',
      IsEnabled: true,
      IncludedObjectVersions: 'All',
      Schedule: { Frequency: 'Daily' },
      Destination: { S3BucketDestination: { Bucket: 'arn:aws:s3:::reports', Format: 'Parquet' } },
      OptionalFields: ['Size', 'LastModifiedDate', 'StorageClass'],
    },
  });
  await client.send(put);
  await deliverInventory(client, 'films', 'everything');
}

/**
 * Takes in any operation whose name begins with List, and only on films. A request without a known
 * operation counts as none of them.
 */
const listings = () =>
  aws.requests(({ operation, bucket }) => /^List/.test(operation ?? '') && bucket === 'films');

async function openTool(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name, exact: true }).click();
}

const openIndex = async (page: Page) => {
  await page.getByRole('button', { name: 'Select bucket: films' }).click();
  await openTool(page, 'Settings');
  await page.getByRole('tab', { name: 'Index' }).click();
};

/**
 * The filter also matches the outer elements around the term. They come earlier in the document
 * than what they contain, so the last match is the innermost one.
 */
const fact = (page: Page, name: string) =>
  page
    .getByRole('tabpanel')
    .locator('div')
    .filter({ has: page.getByRole('term').getByText(name) })
    .last();

it('finds a file by a piece of its name without listing the bucket, and shows what was uploaded since', async () => {
  await furnish();
  const userDataDir = temporaryFolder();
  const film = join(temporaryFolder(), 'new film.mov');
  writeFileSync(film, 'film');
  const rowOf = (page: Page, name: string) => page.getByRole('row', { name: `Open object ${name}` });
  {
    // The block ends the life of this app before the second one starts with the same user data
    // folder.
    await using app = await launchApp({ env, userDataDir });
    const { page } = app;
    await openIndex(page);
    await page.getByRole('button', { name: 'Index latest report' }).click();
    await fact(page, 'Total size').waitFor();
    // Opening the bucket may have listed it already. Only requests from here on count for the
    // check below.
    aws.reset();
    await page.getByRole('button', { name: 'Search the index' }).click();
    // Neither the capitals nor the plus sign may get in the way: this has to find "beach +
    // sun.mov" and nothing else.
    await page.getByRole('searchbox', { name: 'Search the index' }).fill('BEACH + s');
    await page.getByText('1 match', { exact: true }).waitFor();
    await page.getByRole('button', { name: 'beach + sun.mov' }).click();
    await page.getByRole('dialog', { name: 'Preview' }).waitFor();
    await page.keyboard.press('Escape');
    await rowOf(page, 'beach + sun.mov').waitFor();
    await rowOf(page, 'rain.mov').waitFor();
    // The match and its neighbour rain.mov are both on show by now, and still the bucket has not
    // been listed: the folder's rows came from the index.
    expect(listings()).toEqual([]);

    // Dropped on a row inside the folder, so the file belongs to "2026/Summer party/", where the
    // second app looks for it.
    await dropFiles(rowOf(page, 'rain.mov'), [film]);
    await approveCosts(page);
    await rowOf(page, 'new film.mov').waitFor();
  }
  await using app = await launchApp({ env, userDataDir });
  const { page } = app;
  await page.getByRole('button', { name: 'Select bucket: films' }).click();
  for (const folder of ['2026', 'Summer party'])
    await page.getByRole('row', { name: `Open folder ${folder}/` }).dblclick();
  await rowOf(page, 'new film.mov').waitFor();
});

it('starts with the old index whole after it was killed while it read a newer report', async () => {
  await furnish();
  const userDataDir = temporaryFolder();
  const app = await launchApp({ env, userDataDir });
  await openIndex(app.page);
  await app.page.getByRole('button', { name: 'Index latest report' }).click();
  await fact(app.page, 'Total size').waitFor();
  // The time is a minute ahead, which makes this report newer than the one from `furnish`. Its
  // single entry tells the two apart: an index taken from it would count 1 object, not 4.
  await deliverInventory(client, 'films', 'everything', {
    entries: [{ key: 'half' }],
    time: new Date(Date.now() + 60_000),
  });
  // A promise that never settles keeps the download open for as long as the program lives.
  const never = new Promise(() => {});
  // Holds only the data files. The rest of the report still arrives, so the app gets as far as the
  // download.
  aws.fault({ key: /\/data\//, operation: 'GetObject' }, { delay: never });
  await app.page.getByRole('button', { name: 'Index latest report' }).click();
  // Shows that the app is in the midst of reading; a kill before that would prove nothing.
  await app.page.getByText(/^Downloading .*parquet/).waitFor();
  // Set up before the kill, so that the event is not missed.
  const ended = once(app.main, 'exit');
  app.main.kill('SIGKILL');
  await ended;

  // Takes the fault away, so that the new program is not held up by it.
  aws.reset();
  await using again = await launchApp({ env, userDataDir });
  await openIndex(again.page);
  // Four is the number of keys that `furnish` puts, so the index is the old one as a whole and not
  // a mixture with the newer report.
  expect(await fact(again.page, 'Objects and versions').textContent()).toContain('4');
  expect(await fact(again.page, 'As of').textContent()).toMatch(/2027.* ago/);
  // The broken-off attempt is not passed over in silence: the new program reports it next to the
  // old index.
  await again.page.getByText('Process exited before completion').waitFor();
});
