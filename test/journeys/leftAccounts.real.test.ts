/*
 * Checks that uploads, a folder move and a synced folder begun in the account "work" wait while
 * the user is in the account "home", and are completed after the return; a transfer between the
 * two must end as well. In each round `begin` starts the work with most of its requests held back,
 * one of the `ways` leads to the other account, and `isDone` compares the buckets after the
 * return. A last round kills the program in between and goes on in a new one with the same user
 * data folder. Prefixes carry the name of the round, because buckets and folders last through the
 * whole test.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type AccessKey, type LocalAws, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { withKeyring } from '../support/keyring.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const work: AccessKey = { accessKeyId: 'AKIAWORK', secretAccessKey: 'of work', account: '111122223333' };
const home: AccessKey = { accessKeyId: 'AKIAHOME', secretAccessKey: 'of home', account: '444455556666' };
/** As long as the machine is busy. */
const longest = 60_000;
/**
 * Six, because two requests of each held operation are let through: some must always be left to
 * wait. They are in sorted order, as `keysIn` returns them.
 */
const names = ['1', '2', '3', '4', '5', '6'];

/**
 * `exact` applies to plain strings only; Playwright ignores it for a pattern, so the patterns
 * bring their own anchors.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();

/** Every way to the account "home", by what the user does. `start` starts the program once more. */
const ways: Record<string, (page: Page, start: (link: string) => void) => Promise<void>> = {
  async tab(page) {
    await press(page, 'Open account in new tab');
    await page.getByRole('menuitem', { name: /^home/ }).click();
  },
  async 'profile menu'(page) {
    await press(page, /^AWS profile switcher/);
    await page.getByRole('menuitem', { name: /^home/ }).click();
  },
  async 'All Accounts'(page) {
    await press(page, 'Toggle All Accounts view');
    await press(page, 'Open bucket letters in account home');
  },
  async palette(page) {
    await page.keyboard.press('Control+k');
    await page.keyboard.type('home');
    await page.getByRole('option', { name: /home/ }).first().click();
  },
  async 'saved accounts'(page) {
    await page.keyboard.press('Control+k');
    await page.keyboard.type('saved accounts');
    await page
      .getByRole('option', { name: /accounts/i })
      .first()
      .click();
    await press(page, 'Switch to home');
  },
  // Leaves the page alone: the request to switch comes from outside, through a second start of the
  // program.
  async link(_, start) {
    start('ondrith-corvane://open?profile=home');
  },
};

/**
 * Cuts off the prefix and sorts, so that the result can be compared with `names`: "up-tab/1"
 * becomes "1". Without a match, S3 sends no Contents at all, and the result is an empty array.
 */
async function keysIn(client: S3Client, Prefix: string, Bucket = 'photos'): Promise<string[]> {
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket, Prefix }));
  return Contents.map(({ Key = '' }) => Key.slice(Prefix.length)).sort();
}

/** Lets a few objects arrive, and holds back all others until the returned function is called. */
function holdBack(aws: LocalAws): () => void {
  const letGo = Promise.withResolvers<void>();
  for (const operation of ['PutObject', 'CopyObject'] as const)
    aws.fault({ operation, key: /^(up|new|sent)-/ }, { after: 2, delay: letGo.promise });
  // Both halves are needed: the reset frees requests still to come, and the promise frees those
  // that are already waiting.
  return () => {
    aws.reset();
    letGo.resolve();
  };
}

it.runIf(process.platform === 'linux')(
  'what an account has begun waits for it, whatever way leads out of it, and is completed back there',
  () =>
    withKeyring(async (keyring) => {
      await using aws = await startLocalAws({ accessKeys: [work, home] });
      const ofWork = aws.client({ credentials: work });
      await ofWork.send(new CreateBucketCommand({ Bucket: 'photos' }));
      const ofHome = aws.client({ credentials: home });
      await ofHome.send(new CreateBucketCommand({ Bucket: 'letters' }));
      const userDataDir = temporaryFolder();
      const files = temporaryFolder();
      const folder = (name: string) => {
        mkdirSync(join(files, name), { recursive: true });
        return join(files, name);
      };
      const synced = folder('Diary');
      writeFileSync(join(synced, 'first'), 'first');
      // Later entries win, so the keys of "work" replace any that the local AWS has put into its
      // environment.
      const env = {
        ...keyring.env,
        ...aws.env,
        AWS_ACCESS_KEY_ID: work.accessKeyId,
        AWS_SECRET_ACCESS_KEY: work.secretAccessKey,
        CORVANE_DEMO_SESSION: '1',
      };

      // Not bound with `await using`, as the test kills this program itself in the last round.
      const first = await launchApp({ userDataDir, env, dialogs: [{ choose: [synced] }] });
      // Is replaced by the page of the second program later on. `openPhotos` and `notice` read the
      // variable at each call, so they follow it.
      let { page } = first;
      const openPhotos = () => press(page, 'Select bucket: photos');
      await openPhotos();
      // The ids "work" and "home" are those that the transfer in `begin` names as its two
      // accounts.
      await page.evaluate(
        (saved) => api.secureStoreSaveAccounts(saved),
        [
          { id: 'work', label: 'work', authMethod: 'accessKey' as const, ...work },
          { id: 'home', label: 'home', authMethod: 'accessKey' as const, ...home },
        ],
      );
      // The accounts were saved past the window's own forms, so the page is loaded anew before its
      // menu is asked for them.
      await page.reload();
      await press(page, 'Open account in new tab');
      await page.getByRole('menuitem', { name: /^work/ }).click();
      await openPhotos();
      await press(page, 'Folder Sync');
      const dialog = page.getByRole('dialog', { name: 'Folder Sync' });
      await dialog.getByRole('button', { name: 'Choose local folder' }).click();
      // The name is filled in from the chosen folder. A single read could come too early, hence
      // the poll.
      await expect.poll(() => dialog.getByLabel('Profile Name').inputValue()).toBe('Diary');
      await dialog.getByLabel('S3 Prefix').fill('diary');
      await dialog.getByRole('button', { name: 'Create Profile' }).click();
      await press(page, 'Start sync');
      await approveCosts(page);
      // The first file has arrived by now, so later rounds are only about files written after this
      // point.
      await dialog.getByText('Synced', { exact: true }).waitFor();
      await page.keyboard.press('Escape');

      /** Begins an upload, a folder move and a transfer to the other account, of which a part is done when it returns. */
      const begin = async (way: string) => {
        for (const name of names) {
          writeFileSync(join(folder(`up-${way}`), name), name);
          for (const place of [`old-${way}/`, `sent-${way}/`])
            await ofWork.send(new PutObjectCommand({ Bucket: 'photos', Key: place + name, Body: name }));
        }
        // Must come after the objects are put: the keys under "sent-" match the held pattern, so
        // the test's own uploads would get stuck as well.
        const letGo = holdBack(aws);
        // The function runs in the page and sees nothing of this scope. Names and paths are
        // therefore handed over as one array, in the order in which it takes them apart.
        await page.evaluate(
          async ([name = '', path = '', sourcePrefix = '', destinationPrefix = '', prefix = '']) => {
            const bucketName = 'photos';
            const sent = await api.crossProfileTransferStart({
              operation: 'copy',
              strategy: 'auto',
              source: { accountId: 'work', bucket: bucketName, prefix },
              destination: { accountId: 'home', bucket: 'letters', prefix },
            });
            // Ends the round at once with the reason, rather than after a long wait in `isDone`.
            if (!sent.success) throw new Error(sent.error);
            await api.startFileUploads({ bucketName, s3BasePrefix: '', items: [{ path, name }] });
            const planned = await api.prefixMovePlan({ bucketName, sourcePrefix, destinationPrefix });
            if (planned.success) await api.prefixMoveStart({ planId: planned.plan.id, confirm: true });
          },
          [`up-${way}`, folder(`up-${way}`), `old-${way}/`, `new-${way}/`, `sent-${way}/`],
        );
        // Two of the six files are there and four are held, so the upload is surely neither
        // finished nor still to begin when the user leaves.
        await expect.poll(() => keysIn(ofWork, `up-${way}/`), { timeout: longest }).toHaveLength(2);
        return letGo;
      };
      // The move counts as done only when the new place has all six objects and the old one has
      // none. In "diary/" the file of this round is just one among those of earlier rounds, so it
      // is enough that the list contains it.
      const isDone = async (way: string) => {
        for (const place of [`up-${way}/`, `new-${way}/`])
          await expect.poll(() => keysIn(ofWork, place), { timeout: longest }).toEqual(names);
        await expect.poll(() => keysIn(ofWork, `old-${way}/`), { timeout: longest }).toEqual([]);
        await expect
          .poll(() => keysIn(ofHome, `sent-${way}/`, 'letters'), { timeout: longest })
          .toEqual(names);
        await expect.poll(() => keysIn(ofWork, 'diary/'), { timeout: longest }).toContain(way);
      };
      // Passes the same user data folder as the running program, and the link as the last
      // argument. The path is relative, so the tests have to run from the root of the repository.
      const startAgain = (link: string) => {
        const program = join('packages', 'main', 'index.ts');
        spawn(process.execPath, [program, `--user-data-dir=${userDataDir}`, link], {
          env: { ...process.env, ...env },
        });
      };
      const notice = () =>
        page.getByText(/uploads?, 1 synced folder, and 1 folder move of “work” wait until/);

      for (const [way, leave] of Object.entries(ways)) {
        const letGo = await begin(way);
        await leave(page, startAgain);
        await press(page, 'Switch anyway');
        await notice().waitFor();
        // Written while the user is in the other account, so the synced folder has something to
        // catch up on after the return.
        writeFileSync(join(synced, way), way);
        // AWS holds nothing back from here on; what is still missing now waits for the account
        // alone.
        letGo();
        await press(page, 'Go to “work”');
        await isDone(way);
        await openPhotos();
      }

      const letGo = await begin('kill');
      await ways.tab!(page, startAgain);
      await press(page, 'Switch anyway');
      await notice().waitFor();
      // Listens before the kill, so that the exit cannot be missed.
      const ended = once(first.main, 'exit');
      // SIGKILL cannot be caught, so the program has no chance to save anything on its way out.
      // The next one knows only what was already on disk.
      first.main.kill('SIGKILL');
      await ended;
      letGo();
      writeFileSync(join(synced, 'kill'), 'kill');
      await using second = await launchApp({ userDataDir, env: { ...env, CORVANE_DEMO_SESSION: '' } });
      page = second.page;
      await notice().waitFor();
      await press(page, 'Go to “work”');
      // What needs no sign-in only waits for the user.
      await page.evaluate(async () => {
        const listed = await api.crossProfileTransferList();
        if (listed.success) await api.crossProfileTransferResume(listed.jobs[0]!.id);
      });
      await isDone('kill');
    }),
  600_000,
);
