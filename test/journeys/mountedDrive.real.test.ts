import { execFile } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { CreateBucketCommand, ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const run = promisify(execFile);

it("a bucket's folder is one for all programs of this computer, and what they copy into it arrives", async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  for (const Key of ['trip/beach.txt', 'trip/rain.txt', 'other.txt'])
    await client.send(new PutObjectCommand({ Bucket: 'photos', Key, Body: Key }));
  const home = temporaryFolder();
  const drive = join(home, 'drive');
  const files = join(home, 'files');
  for (const folder of [drive, files]) mkdirSync(folder);
  const names = Array.from({ length: 500 }, (_, index) => `${index}.txt`);
  for (const name of names) writeFileSync(join(files, name), name);

  await using app = await launchApp({ dialogs: [{ choose: [drive] }] });
  const { page } = app;
  await signInToServer(page, aws);
  await openBucket(page, 'photos');
  await page.getByText('trip').first().dblclick();
  await page.getByText('beach.txt').first().waitFor();
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Virtual drive' }).click();
  const dialog = page.getByRole('dialog', { name: 'Optional virtual drive' });
  await dialog.getByRole('button', { name: 'Choose' }).click();
  await expect.poll(() => dialog.getByLabel('Virtual drive mount directory').inputValue()).toBe(drive);
  await dialog.getByRole('checkbox', { name: 'Allow writes and deletes' }).click();
  await dialog.getByRole('button', { name: 'Mount photos/trip/' }).click();
  await page.getByRole('button', { name: 'Continue' }).click();
  await dialog.getByText('Read/write virtual drive mounted.').waitFor();

  expect((await run('ls', [drive])).stdout).toBe('beach.txt\nrain.txt\n');
  await run('mv', [join(drive, 'beach.txt'), join(drive, 'sea.txt')]);
  await run('rm', [join(drive, 'rain.txt')]);
  await run('cp', ['-r', files, drive]);
  await dialog.getByRole('button', { name: `Unmount ${drive}` }).click();
  await dialog.getByText('Virtual drive unmounted. Every change is on S3.').waitFor({ timeout: 90_000 });
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket: 'photos' }));
  expect(Contents.map(({ Key }) => Key).sort()).toEqual(
    ['other.txt', 'trip/sea.txt', ...names.map((name) => `trip/files/${name}`)].sort(),
  );
});
