import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import type { DialogAnswer } from '../support/dialogAnswers.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';

const MiB = 2 ** 20;
const bucketName = 'photos';
const film = randomBytes(18 * MiB);
const song = randomBytes(20 * MiB);

let aws: LocalAws;
let folder: string;
let userDataDir: string;
beforeAll(async () => {
  aws = await startLocalAws();
});
beforeEach(async () => {
  aws.reset();
  await aws.erase();
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
  folder = mkdtempSync(join(tmpdir(), 'corvane-closing-'));
  userDataDir = join(folder, 'data');
  mkdirSync(join(folder, 'trip'));
  writeFileSync(join(folder, 'trip', 'film.mov'), film);
  return () => rmSync(folder, { recursive: true, maxRetries: 3 });
});
afterAll(() => aws.stop());

const open = (dialogs: DialogAnswer[] = []) =>
  launchApp({ userDataDir, env: { ...aws.env, CORVANE_DEMO_SESSION: '1' }, dialogs });

/** Uploads the folder, of whose film only the first part arrives. */
async function startUpload(page: Page): Promise<void> {
  aws.fault({ operation: 'UploadPart', query: { partNumber: /[^1]/ } }, { delay: new Promise(() => {}) });
  const items = [{ name: 'trip', path: join(folder, 'trip') }];
  await page.evaluate((request) => api.startFileUploads(request), { bucketName, s3BasePrefix: '', items });
  await expect.poll(() => aws.requests({ operation: 'UploadPart', status: 200 }).length).toBe(1);
}

const openUploads = async () => {
  const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: bucketName }));
  return Uploads.map(({ Key }) => Key);
};

/** Closes the window as a user does, and answers with the question that opens. */
async function closeWindow({ page, context }: RunningApp): Promise<Page> {
  const question = context.waitForEvent('page');
  await page.close({ runBeforeUnload: true });
  return await question;
}

it('users close the window while much is under way, are asked once, and the next start goes on', async () => {
  const target = join(folder, 'song.mp3');
  await aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key: 'song.mp3', Body: song }));
  await aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key: 'old/song.mp3', Body: '' }));
  const first = await open([{ save: target }]);
  await startUpload(first.page);
  aws.fault({ operation: 'GetObject', headers: { range: /^bytes=[^0]/ } }, { delay: new Promise(() => {}) });
  const download = { bucketName, key: 'song.mp3' };
  await first.page.evaluate((request) => void api.downloadObject(request), download);
  const partial = `${target}.mirelo-part`;
  await expect.poll(() => statSync(partial, { throwIfNoEntry: false })?.size).toBeGreaterThan(0);

  const batch = Promise.withResolvers<void>();
  aws.fault('DeleteObjects', { delay: batch.promise });
  const folderOfOld = { bucketName, folderPrefix: 'old/' };
  await first.page.evaluate((request) => void api.deleteFolder(request), folderOfOld);
  await expect.poll(() => aws.requests('DeleteObjects').length).toBe(1);

  const question = await closeWindow(first);
  await question.getByText('Operations are in progress').waitFor();
  await question.getByText(/^There are active file uploads, downloads, and deletions\./).waitFor();
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect.poll(() => question.isClosed()).toBe(true);
  expect(await first.page.evaluate(() => api.hasActiveUploads())).toEqual({ hasActive: true });

  const ended = once(first.main, 'exit');
  await (await closeWindow(first)).getByRole('button', { name: 'Close Anyway' }).click();
  batch.resolve();
  expect(await ended).toEqual([0, null]);
  expect(aws.requests({ operation: 'DeleteObjects', status: 200 })).toHaveLength(1);
  expect(await openUploads()).toEqual(['trip/film.mov']);

  aws.reset();
  await using second = await open();
  await expect.poll(openUploads).toEqual([]);
  const { Body } = await aws
    .client()
    .send(new GetObjectCommand({ Bucket: bucketName, Key: 'trip/film.mov' }));
  expect(film.equals(await Body!.transformToByteArray())).toBe(true);
  expect(aws.requests('CreateMultipartUpload')).toEqual([]);
  expect(aws.requests('UploadPart').map(({ query }) => query.partNumber)).not.toContain('1');
  const again = { ...download, destPath: target };
  expect(await second.page.evaluate((request) => api.downloadObject(request), again)).toMatchObject({
    success: true,
    resumed: true,
  });
  expect(readFileSync(target).equals(song)).toBe(true);
});

it('users sign out while files are on their way, and only what others have begun stays', async () => {
  const { UploadId: uploadId } = await aws
    .client()
    .send(new CreateMultipartUploadCommand({ Bucket: bucketName, Key: 'of Bob' }));
  const filePath = join(folder, 'trip', 'film.mov');
  const bobs = { bucketName, s3Key: 'of Bob', filePath, uploadId, identity: 'bob', endpoint: 'aws' };
  const journal = join(userDataDir, 'upload_state.json');
  mkdirSync(userDataDir);
  writeFileSync(journal, JSON.stringify({ bobs }));

  await using app = await open();
  await startUpload(app.page);
  expect(await app.page.evaluate(() => api.logoutSession())).toMatchObject({
    success: true,
    signedOut: true,
  });
  expect(await openUploads()).toEqual(['of Bob']);
  expect(JSON.parse(readFileSync(journal, 'utf8'))).toEqual({ bobs });
  expect(readdirSync(join(userDataDir, 'upload-sessions'))).toEqual([]);
});
