/*
 * Fills a bucket with forgotten multipart uploads of different ages and pauses two live ones in
 * it, an upload from disk and a transfer from another account. The window's dialog then aborts the
 * forgotten ones and installs a lifecycle rule, after which the live ones go on and must arrive
 * whole. A fault in the local AWS holds each live upload at its first part, and the function
 * returned by pauseTwo lifts it and resumes both. Open uploads, rules and objects are read
 * directly from AWS at each stage.
 */
import { randomBytes } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetBucketLifecycleConfigurationCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  ListPartsCommand,
  PutBucketLifecycleConfigurationCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type AccessKey, type LocalAws, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { dropFiles } from '../support/dropFiles.ts';
import { hasNoted } from '../support/hasNoted.ts';
import { withKeyring } from '../support/keyring.ts';
import { launchApp } from '../support/launchApp.ts';
import { leaveUpload } from '../support/leaveUpload.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'photos';
const MiB = 2 ** 20;
/** Sending so much takes as long as the machine is busy: only the whole test has an end. */
const patience = { timeout: 240_000 };
/**
 * Two accounts are needed so that the relay copies between owners: Ada's holds the bucket photos,
 * Bob's the bucket studio.
 */
const ada: AccessKey = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada', account: '111122223333' };
const bob: AccessKey = { accessKeyId: 'AKIABOB', secretAccessKey: 'secret of Bob', account: '444455556666' };
const accounts = [
  { id: 'ada', label: 'Ada', authMethod: 'accessKey' as const, ...ada },
  { id: 'bob', label: 'Bob', authMethod: 'accessKey' as const, ...bob },
];
/** Both go in parts. */
const mine = randomBytes(30 * MiB);
/**
 * Random bytes make every part different, so a part that is lost, doubled or in the wrong place
 * shows when the contents are compared.
 */
const bobs = randomBytes(65 * MiB);
const logs = {
  ID: 'logs',
  Status: 'Enabled',
  Filter: { Prefix: 'logs/' },
  Expiration: { Days: 30 },
} as const;

/** A bucket with a lifecycle rule and forgotten uploads, and a film in that of a colleague. */
async function prepare(client: S3Client, ofBob: S3Client): Promise<void> {
  await client.send(new CreateBucketCommand({ Bucket }));
  const LifecycleConfiguration = { Rules: [logs] };
  await client.send(new PutBucketLifecycleConfigurationCommand({ Bucket, LifecycleConfiguration }));
  // The dialog's limit is 7 days. The uploads of 45 and 400 days are beyond it and go together,
  // while the one of 1 day stays until it is selected by hand.
  for (const daysAgo of [1, 45, 400])
    await leaveUpload(client, {
      Bucket,
      Key: `films/${daysAgo}.mov`,
      daysAgo,
      parts: [randomBytes(300_000)],
    });
  await ofBob.send(new CreateBucketCommand({ Bucket: 'studio' }));
  await ofBob.send(new PutObjectCommand({ Bucket: 'studio', Key: 'bobs.mov', Body: bobs }));
}

/** Pauses an upload and a transfer from another account, both with one part there. Answers how to go on with them. */
async function pauseTwo(aws: LocalAws, client: S3Client, page: Page, userDataDir: string) {
  // The pattern matches the part numbers 2 to 9 and 10 to 19, but not 1, as "1." needs a second
  // character. So part 1 arrives and the later ones hang until thaw is called.
  const thaw = aws.fault(
    { operation: 'UploadPart', query: { partNumber: /^([2-9]|1.)$/ } },
    { cutRequestAfter: 0, freeze: true },
  );
  const file = join(temporaryFolder(), 'mine.mov');
  writeFileSync(file, mine);
  const empty = page.getByText('This bucket is empty');
  await empty.waitFor();
  await dropFiles(empty, [file]);
  await approveCosts(page);
  // Gives undefined until the upload is listed and has a part, so the poll below simply goes on
  // asking.
  const partsOfMine = async () => {
    const { Uploads = [] } = await client.send(new ListMultipartUploadsCommand({ Bucket }));
    const upload = Uploads.find(({ Key }) => Key === 'mine.mov');
    if (!upload) return;
    const { Key, UploadId } = upload;
    return (await client.send(new ListPartsCommand({ Bucket, Key, UploadId }))).Parts?.length;
  };
  await expect.poll(partsOfMine, patience).toBe(1);
  // The pause comes only after one part has arrived. Otherwise there would be nothing that could
  // be lost, or sent twice, on resuming.
  await page.getByRole('button', { name: 'Pause mine.mov' }).click();
  const resumeMine = page.getByRole('button', { name: 'Retry upload mine.mov' });
  await resumeMine.waitFor();

  await page.evaluate(async () => {
    const reply = await api.crossProfileTransferStart({
      operation: 'copy',
      strategy: 'relay',
      source: { accountId: 'bob', bucket: 'studio' },
      destination: { accountId: 'ada', bucket: 'photos' },
      keys: ['bobs.mov'],
    });
    // An error thrown in the page rejects the evaluate call, so a refused start fails here at once
    // and not after minutes of polling.
    if (!reply.success) throw new Error(reply.error);
  });
  await expect.poll(() => hasNoted(userDataDir, 'part'), patience).toBe(true);
  const transfers = page.getByRole('button', { name: /^Transfers:/ });
  const transfer = page.getByRole('listitem', { name: /^Cross-bucket transfer/ });
  await transfers.click();
  await transfer.getByRole('button', { name: /^Pause/ }).click();
  await transfer.getByText('Paused').waitFor();
  await page.keyboard.press('Escape');

  return async () => {
    // The fault has to go first, or the parts sent on resuming would hang again.
    thaw();
    await resumeMine.click();
    await transfers.click();
    await transfer.getByRole('button', { name: /^Resume/ }).click();
    await transfer.getByText('Completed').waitFor(patience);
  };
}

it.runIf(process.platform === 'linux')(
  'forgotten uploads are thrown away, beside an upload and a transfer that are paused and then go on',
  () =>
    withKeyring(async (keyring) => {
      await using aws = await startLocalAws({ accessKeys: [ada, bob] });
      const client = aws.client({ credentials: ada });
      await prepare(client, aws.client({ credentials: bob }));
      // Without uploads the reply has no Uploads at all, hence the default. Sorting keeps the
      // comparisons below independent of the order of the reply.
      const leftKeys = async () => {
        const { Uploads = [] } = await client.send(new ListMultipartUploadsCommand({ Bucket }));
        return Uploads.map(({ Key }) => Key).sort();
      };
      // Later entries win: Ada's keys replace any that aws.env brings along, so the app starts in
      // her account.
      const env = {
        ...keyring.env,
        ...aws.env,
        AWS_ACCESS_KEY_ID: ada.accessKeyId,
        AWS_SECRET_ACCESS_KEY: ada.secretAccessKey,
        CORVANE_DEMO_SESSION: '1',
      };
      const userDataDir = temporaryFolder();
      await using app = await launchApp({ userDataDir, env });
      const { page } = app;
      const select = page.getByRole('button', { name: 'Select bucket: photos', exact: true });
      // The window has read its accounts by then.
      await select.waitFor();
      // The accounts go in as an argument because the page cannot see this module's variables. The
      // reload lets the window read them anew.
      await page.evaluate((saved) => api.secureStoreSaveAccounts(saved), accounts);
      await page.reload();
      await select.click();
      const goOn = await pauseTwo(aws, client, page, userDataDir);

      await page.getByRole('button', { name: 'Actions for bucket photos' }).click();
      await page.getByRole('menuitem', { name: 'Multipart Uploads' }).click();
      const dialog = page.getByRole('dialog', { name: /^Multipart Uploads/ });
      await dialog.getByText('Active uploads protected').waitFor();
      // A locator is looked up only when it is used, and the pattern allows both upload and
      // uploads, so this one serves both confirmations below.
      const confirm = page
        .getByRole('dialog', { name: /^Abort multipart uploads?\?/ })
        .getByRole('button', { name: 'Abort', exact: true });
      await dialog.getByRole('button', { name: 'Abort 2', exact: true }).click();
      await confirm.click();
      await page.getByText('Aborted 2 uploads older than 7d').waitFor();
      // Five uploads were open: three films and the two paused ones. Only the two beyond 7 days
      // may be missing now.
      expect(await leftKeys()).toEqual(['bobs.mov', 'films/1.mov', 'mine.mov']);
      await dialog.getByRole('checkbox', { name: 'Select all uploads that can be aborted' }).click();
      // Three uploads are left, yet the button must count 1: selecting all may not take in the two
      // that are paused.
      await dialog.getByRole('button', { name: 'Abort selected (1)' }).click();
      await confirm.click();
      await expect.poll(leftKeys).toEqual(['bobs.mov', 'mine.mov']);

      await dialog.getByRole('button', { name: 'Apply rule' }).click();
      await page
        .getByRole('dialog', { name: 'Apply lifecycle rule?' })
        .getByRole('button', { name: 'Apply rule' })
        .click();
      await page.getByText('Lifecycle rule installed').waitFor();
      const { Rules } = await client.send(new GetBucketLifecycleConfigurationCommand({ Bucket }));
      // S3 replaces the whole lifecycle configuration on each put. The earlier rule survives only
      // if it is sent along with the new one, so both must be found here.
      expect(Rules).toEqual([
        logs,
        expect.objectContaining({ AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 } }),
      ]);

      await page.keyboard.press('Escape');
      await goOn();
      // An upload leaves this list when it is completed. For mine.mov this is also the wait for
      // its end, as goOn waits only for the transfer.
      await expect.poll(leftKeys, patience).toEqual([]);
      for (const [Key, content] of Object.entries({ 'mine.mov': mine, 'bobs.mov': bobs })) {
        const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
        expect(content.equals(await Body!.transformToByteArray())).toBe(true);
        const arrived = aws
          .requests({ operation: 'UploadPart', key: Key, status: 200 })
          .map(({ query }) => query.partNumber);
        // No part number may have been accepted twice. In particular part 1, which arrived before
        // the pause, must not be sent again on resuming.
        expect(arrived).toEqual([...new Set(arrived)]);
        // With a single part the check for doubles would prove nothing.
        expect(arrived.length).toBeGreaterThan(1);
      }
    }),
);
