/*
 * Sends a folder from one account to another through the app's window, kills the program halfway
 * and resumes the transfer after a new launch. Both accounts live on one local server, which holds
 * back some requests so that the kill finds finished and unfinished work alike. At the end nothing
 * that had arrived may have been sent again, and both folders must agree in content, type,
 * metadata and tags.
 */
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import {
  CreateBucketCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { type AccessKey, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { hasNoted } from '../support/hasNoted.ts';
import { withKeyring } from '../support/keyring.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const MiB = 1024 ** 2;
/** Sending so much takes as long as the machine is busy: only the whole test has an end. */
const longest = 240_000;
const ada: AccessKey = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada', account: '111122223333' };
const bob: AccessKey = { accessKeyId: 'AKIABOB', secretAccessKey: 'secret of Bob', account: '444455556666' };
/** Content that goes in two parts. */
const film = Buffer.alloc(65 * MiB, 'a film of 65 MiB ');
/**
 * The `+` and the `ü` must be encoded in requests, so a name that is encoded wrongly would arrive
 * as another. In the order of S3, `0+ü.jpg` comes first and `0.film` right after it, since `+`
 * sorts before `.`.
 */
const names = Array.from({ length: 40 }, (_, index) => `${index}+ü.jpg`);
const notes = { ContentType: 'image/jpeg', Metadata: { camera: 'old' } };

async function fill(client: S3Client): Promise<void> {
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  const put = (name: string, Body: string | Buffer) =>
    client.send(
      new PutObjectCommand({ Bucket: 'photos', Key: `trip/${name}`, Body, Tagging: 'year=2026', ...notes }),
    );
  await inLanes(8, names, (name) => put(name, `photo ${name}`));
  // Among the first that are listed.
  await put('0.film', film);
}

/** What is in a folder, with all that its users have noted. */
async function look(client: S3Client, Bucket: string, Prefix: string): Promise<Record<string, unknown>> {
  const found: Record<string, unknown> = {};
  // One answer holds up to 1000 keys, so the 41 objects of a folder need no second page.
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket, Prefix }));
  await inLanes(8, Contents, async ({ Key = '' }) => {
    const { Body, ContentType, Metadata = {} } = await client.send(new GetObjectCommand({ Bucket, Key }));
    const { TagSet } = await client.send(new GetObjectTaggingCommand({ Bucket, Key }));
    // The content is hashed here because the ETag of an object sent in parts is not the MD5 of its
    // content.
    const content = createHash('md5')
      .update(await Body!.transformToByteArray())
      .digest('hex');
    // Names are kept without their folder, so `trip/0.film` and `from Ada/0.film` both become
    // `0.film` and can be compared. Of the metadata only `camera` counts; other entries would not
    // make a difference.
    found[Key.slice(Prefix.length)] = { content, ContentType, camera: Metadata.camera, TagSet };
  });
  return found;
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

async function send(page: Page): Promise<void> {
  await press(page, 'Select bucket: photos');
  await page.getByRole('row', { name: 'Open folder trip/' }).dblclick();
  await press(page, 'More bucket actions');
  await page.getByRole('menuitem', { name: 'Transfer this prefix' }).click();
  await page.getByRole('combobox', { name: 'Destination profile' }).click();
  await page.getByRole('option', { name: 'Bob' }).click();
  await page.getByLabel('Destination bucket').fill('backup');
  await page.getByLabel('Destination prefix').fill('from Ada/');
  await press(page, 'Run preflight');
  await press(page, 'Review cost and start');
  await approveCosts(page);
}

it.runIf(process.platform === 'linux')(
  'users send a folder to another account, also when the program is killed on the way',
  () =>
    withKeyring(async (keyring) => {
      await using aws = await startLocalAws({ accessKeys: [ada, bob] });
      const adas = aws.client({ credentials: ada });
      await fill(adas);
      const bobs = aws.client({ credentials: bob });
      await bobs.send(new CreateBucketCommand({ Bucket: 'backup' }));
      // Later entries win, so Ada's key replaces one that `aws.env` may bring, and the program
      // starts as Ada.
      const env = {
        ...keyring.env,
        ...aws.env,
        AWS_ACCESS_KEY_ID: ada.accessKeyId,
        AWS_SECRET_ACCESS_KEY: ada.secretAccessKey,
        CORVANE_DEMO_SESSION: '1',
      };
      const userDataDir = temporaryFolder();
      const first = await launchApp({ userDataDir, env });
      const accounts = [
        { id: 'ada', label: 'Ada', authMethod: 'accessKey' as const, ...ada },
        { id: 'bob', label: 'Bob', authMethod: 'accessKey' as const, ...bob },
      ];
      // The window has read its accounts by then.
      await first.page.getByRole('button', { name: 'Select bucket: photos' }).waitFor();
      // The accounts are saved without the window's own forms, so it has to reload before it can
      // offer Bob as a destination.
      await first.page.evaluate((saved) => api.secureStoreSaveAccounts(saved), accounts);
      await first.page.reload();

      const stuck = { cutRequestAfter: 0, freeze: true };
      // The second part of the film never gets through, so the film is left with its first part
      // only. These faults are set after `fill`, which has to put its own objects unhindered.
      aws.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, stuck);
      // Half of the 40 photos is 20: so many requests pass before the next ones hang, which leaves
      // some photos copied and others not.
      aws.fault('PutObject', { ...stuck, after: names.length / 2 });
      await send(first.page);
      // The kill waits until the program's folder has a note of a part and of a copied object.
      // Without them the second launch could not know what to skip.
      for (const step of ['part', 'copied'] as const)
        await expect.poll(() => hasNoted(userDataDir, step), { timeout: longest }).toBe(true);
      // The wait is set up before the kill, so the exit cannot be missed.
      const ended = once(first.main, 'exit');
      first.main.kill('SIGKILL');
      await ended;
      // Only answers with status 200 count as arrived. The list is taken before the reset, after
      // which the transfer has to run to its end and the requests are looked at anew.
      const arrived = aws.requests({ operation: 'PutObject', status: 200 }).map(({ key }) => key);
      aws.reset();

      await using second = await launchApp({ userDataDir, env });
      const { page } = second;
      await press(page, /^Transfers:/);
      const row = page.getByRole('listitem', { name: /^Cross-bucket transfer/ });
      await row.getByText('Interrupted').waitFor();
      await row.getByRole('button', { name: /^Resume/ }).click();
      await row.getByText('Completed').waitFor({ timeout: longest });

      // What must not be repeated is the film's first part and each object that had arrived whole.
      // The second part and the remaining photos may be sent now.
      const sentAgain = [
        ...aws.requests({ operation: 'UploadPart', query: { partNumber: '1' } }),
        ...aws.requests('PutObject').filter(({ key }) => arrived.includes(key)),
      ];
      expect(sentAgain).toEqual([]);
      expect(await look(bobs, 'backup', 'from Ada/')).toEqual(await look(adas, 'photos', 'trip/'));
    }),
);
