/*
 * Makes, empties and deletes buckets through the window and checks the result with an S3 client
 * outside the program. The first test has versions, a delete marker and an unfinished upload to
 * get rid of, the second a server without versions, and the third a program killed halfway. S3
 * deletes no bucket that still holds objects, so emptying comes before deletion. The helpers at
 * the top do the clicks and waits that the tests share.
 */
import { once } from 'node:events';
import {
  CreateMultipartUploadCommand,
  DeleteObjectCommand,
  GetPublicAccessBlockCommand,
  ListBucketsCommand,
  ListObjectsV2Command,
  PutBucketVersioningCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { startBenchServer } from '../bench/s3Server.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

/** Also finds it behind an open dialog: one that is only hidden is not gone. */
const row = (page: Page, name: string) =>
  page.getByRole('button', { name: `Select bucket: ${name}`, includeHidden: true });
/**
 * Names match as a part by default, so without `exact` a press on "Delete" could also mean "Delete
 * Bucket".
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Takes the first match, as Playwright refuses to wait for a text that is found in several places.
 */
const told = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();

/**
 * The action is matched as a part of the menu item's name, so a text that fits two items would
 * make the click fail.
 */
async function choose(page: Page, bucket: string, action: string): Promise<void> {
  await row(page, bucket).hover();
  await press(page, `Actions for bucket ${bucket}`);
  await page.getByRole('menuitem', { name: action }).click();
}

/**
 * Comes back only when the new bucket is in the list, so that callers can go on with it at once.
 */
async function create(page: Page, name: string): Promise<void> {
  // A list without buckets offers it once more.
  await page.getByRole('button', { name: 'Create New Bucket' }).first().click();
  await page.getByLabel('Bucket Name').fill(name);
  await page.keyboard.press('Enter');
  await row(page, name).waitFor();
}

/**
 * An answer without a list of buckets counts as an empty one.
 */
const bucketsOf = async (client: S3Client) => {
  const { Buckets = [] } = await client.send(new ListBucketsCommand({}));
  return Buckets.map(({ Name }) => Name);
};

it('users make a bucket, and when they are done with it, it goes with all that is hidden in it', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  const Bucket = 'trip-photos';

  await create(page, Bucket);
  const { PublicAccessBlockConfiguration } = await client.send(new GetPublicAccessBlockCommand({ Bucket }));
  // A new bucket has to have all four public access blocks on; as the values are the same, their
  // order does not matter.
  expect(Object.values(PublicAccessBlockConfiguration!)).toEqual([true, true, true, true]);
  await client.send(
    new PutBucketVersioningCommand({ Bucket, VersioningConfiguration: { Status: 'Enabled' } }),
  );
  // The second write keeps the first as an older version, and the deletion below names no version
  // and so only adds a marker. Emptying therefore reports 2 + 1 = 3 deleted objects.
  for (const Body of ['first', 'second'])
    await client.send(new PutObjectCommand({ Bucket, Key: 'a b+ü.txt', Body }));
  await client.send(new DeleteObjectCommand({ Bucket, Key: 'a b+ü.txt' }));
  // Never completed, so it appears in no list of objects and has to be found and counted on its
  // own.
  await client.send(new CreateMultipartUploadCommand({ Bucket, Key: 'film.mov' }));

  await choose(page, Bucket, 'Delete Bucket');
  await told(page, /it still holds 2 stored object versions and 1 delete marker/);
  await press(page, 'Empty first…');
  await told(page, /2 versions and 1 delete marker/);
  await told(page, /^1 incomplete multipart upload will be aborted too/);
  await press(page, 'Empty bucket');
  await told(page, /Deleted 3 objects from “?"?trip-photos.*Aborted 1 incomplete multipart upload\./);

  await choose(page, Bucket, 'Delete Bucket');
  await told(page, 'This will permanently remove the bucket.');
  await press(page, 'Delete');
  await row(page, Bucket).waitFor({ state: 'detached' });
  expect(await bucketsOf(client)).toEqual([]);
});

it('on a compatible server, too, which keeps no versions and knows none of the Regions of AWS', async () => {
  await using server = await startBenchServer({ region: 'garage' });
  await using app = await launchApp();
  const { page } = app;
  await signInToServer(page, server);
  await page.reload();

  await create(page, 'backups');
  await press(page, 'Skip for now');
  const client = server.client();
  await client.send(new PutObjectCommand({ Bucket: 'backups', Key: 'disk.img', Body: 'all of it' }));
  await choose(page, 'backups', 'Delete Bucket');
  // Without versioning the plain object counts as the one stored version.
  await told(page, /it still holds 1 stored object version\./);
  await press(page, 'Empty first…');
  await press(page, 'Empty bucket');
  await told(page, /Deleted 1 object from/);
  await choose(page, 'backups', 'Delete Bucket');
  await press(page, 'Delete');
  await row(page, 'backups').waitFor({ state: 'detached' });
  expect(await bucketsOf(client)).toEqual([]);
});

it('the program is killed while it empties a bucket, and the next run deletes the rest', async () => {
  // One S3 request deletes at most 1,000 keys, so 10,000 of them take at least ten requests and
  // leave time for the kill.
  const keys = Array.from({ length: 10_000 }, (_, index) => [`${index}.log`, '']);
  await using server = await startBenchServer({ buckets: { logs: Object.fromEntries(keys) } });
  const client = server.client();
  const userDataDir = temporaryFolder();
  const launch = async () => {
    const app = await launchApp({ userDataDir });
    await signInToServer(app.page, server);
    await app.page.reload();
    return app;
  };
  const empty = async (page: Page) => {
    await choose(page, 'logs', 'Empty Bucket');
    await press(page, 'Empty bucket');
  };

  const { main, page } = await launch();
  await press(page, 'Skip for now');
  // Slows the server only after the sign-in, and only until the program is dead.
  server.delay = 1000;
  await empty(page);
  // Waits for a full thousand from 1,000 to 9,000. The total of 10,000 does not match, as a 0
  // stands before its comma.
  await told(page, /[1-9],000/);
  main.kill('SIGKILL');
  await once(main, 'exit');
  server.delay = 0;
  // Counts one page of the list, at most 1,000 keys: 6,000 objects left would give 1,000. That is
  // enough to tell some from none.
  const left = async () => (await client.send(new ListObjectsV2Command({ Bucket: 'logs' }))).KeyCount;
  expect(await left()).toBeGreaterThan(0);

  await using app = await launch();
  await empty(app.page);
  // The number is left open, as it depends on how far the first run had come.
  await told(app.page, /Deleted [\d,]+ objects from/);
  expect(await left()).toBe(0);
});
