/*
 * Checks what goes on when the window is closed while a folder syncs by itself. With a panel for
 * icons the program lives on: the sync and a running download continue, and the icon or a link
 * opens a window again. Without a panel, closing the window ends the process. Transfers are held
 * open by promises that the test resolves itself, so that work is surely under way at each close
 * and at the quit.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand, ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it, onTestFinished } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { startDesktop } from '../support/desktop.ts';
import { closeWindow, launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'backup';

/** The program with a folder that syncs by itself, on a desktop that has a panel for icons or none. */
async function syncOn({ hasPanel }: { hasPanel: boolean }) {
  const desktop = await startDesktop({ hasPanel });
  // Vitest runs these hooks in reverse order, so the app closes before the server and the desktop
  // it uses.
  onTestFinished(() => desktop[Symbol.asyncDispose]());
  const aws = await startLocalAws();
  onTestFinished(() => aws.stop());
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket }));
  await client.send(new PutObjectCommand({ Bucket, Key: 'letters/May.txt', Body: 'Dear' }));
  const folder = join(temporaryFolder(), 'Trip');
  mkdirSync(folder);

  const userDataDir = temporaryFolder();
  // Beside the synced folder and not in it, or the download would be synced to the bucket, too.
  const saved = join(folder, '..', 'May.txt');
  const app = await launchApp({
    userDataDir,
    env: { ...aws.env, ...desktop.env, CORVANE_DEMO_SESSION: '1' },
    dialogs: [{ save: saved }],
  });
  onTestFinished(app.close);
  // The function runs inside the page and cannot see the variables of the test, so the place is
  // handed over as an argument.
  await app.page.evaluate(
    async (place) => {
      const settings = { enabled: true, autoSync: true, excludePatterns: [], createdAt: '' };
      const notYet = { lastSyncAt: null, lastSyncStatus: null, lastSyncError: null };
      await api.folderSyncSaveProfile({
        id: 'trip',
        name: 'Trip',
        region: 'us-east-1',
        ...place,
        ...settings,
        ...notYet,
      });
      await api.folderSyncSyncNow('trip');
    },
    { localPath: folder, bucketName: Bucket, s3Prefix: 'trip' },
  );
  const keys = async () => {
    const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket, Prefix: 'trip/' }));
    return Contents.map(({ Key }) => Key);
  };
  return { desktop, aws, folder, saved, app, keys };
}

it('a folder stays in step while the window is closed, and the icon leads back to where the user was', async () => {
  const { desktop, aws, folder, saved, app, keys } = await syncOn({ hasPanel: true });
  const { page, main } = app;
  await page.getByRole('button', { name: `Select bucket: ${Bucket}` }).click();
  await page.getByText('letters').dblclick();
  await page.getByText('May.txt').waitFor();
  await expect
    .poll(() => desktop.icon())
    .toMatchObject({ menu: ['Show Corvane', '---', '(Idle)', '---', 'Quit Corvane'] });

  // Holds the answer to the download until resolve(), so it is still running when the window
  // closes.
  const letter = Promise.withResolvers<void>();
  aws.fault({ operation: 'GetObject', key: 'letters/May.txt' }, { delay: letter.promise });
  const download = { bucketName: Bucket, key: 'letters/May.txt' };
  // void keeps evaluate from waiting for the download, which cannot end before the letter is
  // released.
  await page.evaluate((request) => void api.downloadObject(request), download);
  // The request must have reached the server before the window closes, or the test would not show
  // a running download.
  await expect.poll(() => aws.requests({ operation: 'GetObject', key: download.key }).length).toBe(1);

  const reopened = await closeWindow(app);
  await expect
    .poll(() => desktop.notices)
    .toMatchObject([{ title: 'Corvane is still running', isSilent: true }]);
  // No window is open at this point, so the file can reach the bucket only through the main
  // process.
  writeFileSync(join(folder, 'map.txt'), 'here');
  await expect.poll(keys).toContain('trip/map.txt');
  // What else runs goes on as well.
  letter.resolve();
  await expect.poll(() => existsSync(saved)).toBe(true);
  await desktop.choose('Show Corvane');
  const second = await reopened();
  // May.txt lies inside letters/, so seeing it means that the new window opened in the user's
  // folder and not at the top of the bucket.
  await second.page.getByText('May.txt').waitFor();

  // So does a link, to its own place.
  const film = Promise.withResolvers<void>();
  aws.fault({ operation: 'PutObject', key: 'trip/film.mov' }, { delay: film.promise });
  writeFileSync(join(folder, 'film.mov'), 'a film');
  await expect.poll(() => desktop.icon()).toMatchObject({ tooltip: 'Corvane — Syncing 1 file…' });
  // The parts of the new window replace those of the first, while the process and its user data
  // stay the same.
  const reopenedAgain = await closeWindow({ ...app, ...second });
  // A second start on the same user data passes its link to the running program and ends with code
  // 0. The prefix trip%2F stands for trip/, where map.txt is.
  const start = spawn(process.execPath, [
    join('packages', 'main', 'index.ts'),
    `--user-data-dir=${app.userDataDir}`,
    `ondrith-corvane://bucket/${Bucket}?prefix=trip%2F`,
  ]);
  expect(await once(start, 'exit')).toEqual([0, null]);
  const third = await reopenedAgain();
  await third.page.getByText('map.txt').waitFor();
  // The window was closed twice, but the notice is shown the first time only.
  expect(desktop.notices).toHaveLength(1);

  const question = third.context.waitForEvent('page');
  await desktop.choose('Quit Corvane');
  // Listens before the button is pressed, as the exit may follow at once.
  const ended = once(main, 'exit');
  await (await question).getByText(/^There are active folder syncs\./).waitFor();
  await (await question).getByRole('button', { name: 'Close Anyway' }).click();
  expect(await ended).toEqual([0, null]);
  // Released after the exit, which shows that Close Anyway did not wait for the upload.
  film.resolve();
});

it('without a place for the icon, closing the window ends the program', async () => {
  const { app } = await syncOn({ hasPanel: false });
  // The sync is still set up here; the missing panel alone makes closing the window end the
  // program.
  const ended = once(app.main, 'exit');
  await closeWindow(app);
  expect(await ended).toEqual([0, null]);
});
