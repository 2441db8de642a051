/*
 * Mounts a bucket as a folder and uses it as other programs would, with plain shell commands and
 * file calls, then lists the bucket to see what has arrived. The first test unmounts right after a
 * large copy and waits until every change is on S3. The second kills the app and its mount process
 * during a copy, starts the app again on the same data folder, and has it upload what was left
 * behind. There a file that somebody else has changed meanwhile must not be overwritten.
 */
import { execFile } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { CreateBucketCommand, ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

/**
 * Rejects when the command exits with an error, so a failing `mv` or `cp` on the drive fails the
 * test.
 */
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
  // 500 small files, each holding its own name, so that uploads may well be pending when the drive
  // is unmounted.
  const names = Array.from({ length: 500 }, (_, index) => `${index}.txt`);
  for (const name of names) writeFileSync(join(files, name), name);

  await using app = await launchApp({ dialogs: [{ choose: [drive] }] });
  const { page } = app;
  await signInToServer(page, aws);
  await openBucket(page, 'photos');
  // The folder that is open decides what is mounted: the button below says 'Mount photos/trip/'.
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

  // Only what lies under trip/ is in the drive, so other.txt is not listed.
  expect((await run('ls', [drive])).stdout).toBe('beach.txt\nrain.txt\n');
  await run('mv', [join(drive, 'beach.txt'), join(drive, 'sea.txt')]);
  await run('rm', [join(drive, 'rain.txt')]);
  await run('cp', ['-r', files, drive]);
  await dialog.getByRole('button', { name: `Unmount ${drive}` }).click();
  const arrived = dialog.getByText('Virtual drive unmounted. Every change is on S3.');
  const keepWaiting = dialog.getByRole('button', { name: 'Keep waiting' });
  // The app may ask again and again whether to go on waiting, and each time the test agrees. A
  // round in which neither text nor button appears for 90 seconds throws, which ends the loop.
  for (;;) {
    await arrived.or(keepWaiting).waitFor({ timeout: 90_000 });
    if (await arrived.isVisible()) break;
    await keepWaiting.click();
  }
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket: 'photos' }));
  // 500 copied files, the renamed one and the untouched one make 502 keys, which fit into one
  // listing. The old name beach.txt and the deleted rain.txt must be gone.
  expect(Contents.map(({ Key }) => Key).sort()).toEqual(
    ['other.txt', 'trip/sea.txt', ...names.map((name) => `trip/files/${name}`)].sort(),
  );
});

it('after a crash in the middle of a copy the folder is free again, and every whole file arrives', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  const put = (Key: string, Body: string) =>
    client.send(new PutObjectCommand({ Bucket: 'photos', Key, Body }));
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  await put('shared.txt', 'before');
  // Shared by both launches: the record of mounts and the cache of files not yet uploaded lie in
  // it.
  const userDataDir = temporaryFolder();
  const drive = join(temporaryFolder(), 'drive');
  mkdirSync(drive);
  // Not bound with `await using`, since this app is killed below.
  const first = await launchApp({ userDataDir });
  await signInToServer(first.page, aws);
  const order = { bucket: 'photos', prefix: '', mountPath: drive, readOnly: false, confirm: true };
  // The function runs in the page and cannot see the variables of the test, so the order is passed
  // as an argument.
  expect(await first.page.evaluate((given) => api.virtualDriveStart(given), order)).toMatchObject({
    success: true,
  });
  // One file replaces an object and one is new. Both are 4 bytes long, which is what `whole`
  // searches the cache for.
  for (const name of ['shared.txt', 'new.txt']) await writeFile(join(drive, name), 'mine');
  // rclone notes a moment later that they are whole.
  const whole = () =>
    run('grep', ['-rl', '"Size": 4', join(userDataDir, 'virtual-drive-cache')]).catch(() => ({ stdout: '' }));
  // `grep` fails while nothing matches, which counts as empty output. Splitting that gives [''],
  // of length 1, so an empty result cannot pass for two files.
  await expect.poll(async () => (await whole()).stdout.trim().split('\n')).toHaveLength(2);
  // Never ends by itself, so the crash is sure to hit an unfinished file. The path is handed over
  // as $0 and needs no quoting inside the script.
  const copy = execFile('sh', ['-c', 'cat /dev/zero > "$0"', join(drive, 'endless.bin')]);
  await expect.poll(async () => (await stat(join(drive, 'endless.bin'))).size).toBeGreaterThan(0);

  const [{ pid }] = JSON.parse(await readFile(join(userDataDir, 'virtual-drive-mounts.json'), 'utf8'));
  // SIGKILL cannot be caught, so neither process gets a chance to unmount or tidy up.
  for (const each of [first.main.pid!, pid]) process.kill(each, 'SIGKILL');
  await once(copy, 'exit');
  // Written while no app is running, so the waiting 'mine' now meets an object that has changed
  // since.
  await put('shared.txt', 'colleague');

  await using next = await launchApp({ userDataDir });
  const { page } = next;
  await page.getByText('was left mounted when Corvane last closed').first().waitFor();
  // The folder can be read and is empty, so the dead mount no longer covers it.
  expect(await readdir(drive)).toEqual([]);
  await signInToServer(page, aws);
  await openBucket(page, 'photos');
  await page.getByRole('button', { name: 'More bucket actions' }).click();
  await page.getByRole('menuitem', { name: 'Virtual drive' }).click();
  const dialog = page.getByRole('dialog', { name: 'Optional virtual drive' });
  await dialog.getByRole('button', { name: 'Upload now' }).click();
  // The one is endless.bin, which is missing from the listing below, while both whole files are
  // there.
  await dialog.getByText('1 file could not be uploaded: ').waitFor();
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket: 'photos' }));
  // The local copy has a changing part in its name, from 'local-' up to a 'Z', which is cut down
  // to 'local'.
  const sizes = Contents.map(({ Key, Size }) => [Key!.replace(/local-.*Z/, 'local'), Size]);
  // The colleague's 9 bytes keep the name shared.txt, and the user's 4 bytes stand beside them
  // under another.
  expect(sizes).toEqual([
    ['new.txt', 4],
    ['shared.local.txt', 4],
    ['shared.txt', 9],
  ]);
});
