/*
 * Runs two copies of the app, each with its own folder and user data, that share one prefix of a
 * versioned bucket. Changes made on one side must reach the other, deletions and conflicts wait
 * for the user's choice, and a rollback brings back an older version. The steps build on each
 * other: every stage starts from the files the stage before has left. Folders and bucket are read
 * directly and compared as maps from name to content.
 */
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListObjectsV2Command,
  PutBucketVersioningCommand,
} from '@aws-sdk/client-s3';
import type { Locator, Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { giveDeviceId } from '../support/giveDeviceId.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'backup';

/** A computer with a folder of its own, and its program with Folder Sync open. */
async function startComputer(env: NodeJS.ProcessEnv) {
  const home = temporaryFolder();
  const folder = join(home, 'Notes');
  // The user data lies beside Notes and not in it, so the program's own files do not count as
  // synced ones.
  const userDataDir = join(home, 'data');
  for (const path of [folder, userDataDir]) mkdirSync(path);
  await giveDeviceId(userDataDir);
  const app = await launchApp({
    userDataDir,
    env: { ...env, CORVANE_DEMO_SESSION: '1' },
    dialogs: [{ choose: [folder] }],
  });
  const { page } = app;
  await page.getByRole('button', { name: `Select bucket: ${Bucket}` }).click();
  await page.getByRole('button', { name: 'Folder Sync' }).click();
  const dialog = page.getByRole('dialog', { name: 'Folder Sync' });
  const card = dialog.getByRole('listitem', { name: 'Notes' });
  // Searches the profile's card unless told otherwise. The card is found by the name Notes, so
  // buttons outside it, such as those in the dialog, need their place given.
  const press = (name: string | RegExp, place: Locator | Page = card) =>
    place.getByRole('button', { name }).click();
  return {
    app,
    page,
    dialog,
    card,
    press,
    write(name: string, content: string) {
      mkdirSync(dirname(join(folder, name)), { recursive: true });
      writeFileSync(join(folder, name), content);
    },
    rename: (from: string, to: string) => renameSync(join(folder, from), join(folder, to)),
    remove: (name: string) => rmSync(join(folder, name)),
    // Cuts the folder and one separator off each path, so <folder>/old/letter becomes old/letter.
    // The file .mirelo-sync at the top is left out, as it has no counterpart in the expected
    // contents.
    files(): Record<string, string> {
      const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
      const paths = entries
        .filter((entry) => entry.isFile())
        .map((entry) => join(entry.parentPath, entry.name));
      const names = paths
        .map((path) => path.slice(folder.length + 1))
        .filter((name) => name !== '.mirelo-sync');
      return Object.fromEntries(names.sort().map((name) => [name, readFileSync(join(folder, name), 'utf8')]));
    },
    /** Makes the profile, up to its first run. */
    async addProfile(mode: 'Push local' | 'Pull S3') {
      await press('Choose local folder', dialog);
      // The name is filled in from the chosen folder a little later. Waiting for it shows that the
      // choice has arrived before the other fields are set.
      await expect.poll(() => dialog.getByLabel('Profile Name').inputValue()).toBe('Notes');
      await dialog.getByLabel('S3 Prefix').fill('notes');
      await dialog.getByRole('radio', { name: mode }).click();
      await press(/^Safety/, dialog);
      await dialog.getByRole('checkbox', { name: /^Mirror local deletions/ }).click();
      await press('Create Profile', dialog);
    },
    async pull() {
      await press('Pull Notes from S3');
      await approveCosts(page);
      // The costs come first, and the folder may be read only after this text; callers compare
      // files right after pull().
      await card.getByText(/^Pull complete/).waitFor();
    },
  };
}

it('two computers share a folder, and the user decides where both have changed a file', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket }));
  const VersioningConfiguration = { Status: 'Enabled' } as const;
  // The rollback at the end needs the overwritten versions, so versioning is on before the first
  // sync.
  await client.send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
  const objects = async () => {
    const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket, Prefix: 'notes/' }));
    // Keys that end in a slash mark folders and have no file to compare with.
    const found = Contents.filter(({ Key }) => !Key!.endsWith('/')).map(async ({ Key }) => {
      const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
      return [Key!.slice('notes/'.length), await Body!.transformToString()];
    });
    return Object.fromEntries(await Promise.all(found));
  };

  const home = await startComputer(aws.env);
  await using _home = home.app;
  for (const name of ['plan', 'list', 'diary', 'draft', 'old/letter']) home.write(name, `${name} 1`);
  await home.addProfile('Push local');
  // This button is looked for on the whole page, not in the card.
  await home.press('Start sync', home.page);
  await approveCosts(home.page);
  await home.card.getByText('Synced', { exact: true }).waitFor();

  const laptop = await startComputer(aws.env);
  await using _laptop = laptop.app;
  await laptop.addProfile('Pull S3');
  await approveCosts(laptop.page);
  await laptop.card.getByText('Synced', { exact: true }).waitFor();
  // The laptop began with an empty folder, so its files can only have come from the bucket.
  expect(laptop.files()).toEqual(home.files());

  // What one side changes alone comes across.
  home.write('plan', 'plan 2');
  laptop.rename('draft', 'final');
  laptop.remove('old/letter');
  // The renamed file keeps its content, hence final with draft 1, and old/letter is gone.
  const shared = { diary: 'diary 1', final: 'draft 1', list: 'list 1', plan: 'plan 2' };
  // Nobody presses a button for this: both programs notice the changes in their folders and send
  // them.
  await expect.poll(objects).toEqual(shared);
  await laptop.pull();
  expect(laptop.files()).toEqual(shared);
  await home.pull();
  // The renamed file has moved by itself. Whether a deletion counts here, too, is for the user to say.
  await home.press('Delete local copy of old/letter');
  // The deletion is asked about once more in a dialog outside the card.
  await home.press(/^Delete/, home.page.getByRole('alertdialog'));
  await expect.poll(home.files).toEqual(shared);

  // Both change the same files while they do not see each other.
  await laptop.press('Pause Notes');
  // The laptop must have stopped before the writes below, or it could send its own versions first.
  await laptop.card.getByText('Paused').waitFor();
  for (const name of ['plan', 'list', 'diary']) {
    laptop.write(name, `${name} of the laptop`);
    home.write(name, `${name} of home`);
  }
  // Home's versions have to be in the bucket before the laptop wakes up, so that it finds three
  // files changed on both sides. toMatchObject lets final stay out of the list.
  await expect
    .poll(objects)
    .toMatchObject({ plan: 'plan of home', list: 'list of home', diary: 'diary of home' });
  await laptop.press('Enable Notes');
  await laptop.card.getByText('3 conflicts').waitFor();
  // One file for each way to decide: plan takes the bucket's content, list the laptop's, and diary
  // keeps both.
  await laptop.press('Keep S3 version for plan');
  await laptop.press('Keep local for list');
  await laptop.press('Keep both versions for diary');
  await laptop.card.getByText('Synced', { exact: true }).waitFor();
  const decided = {
    diary: 'diary of home',
    final: 'draft 1',
    list: 'list of the laptop',
    plan: 'plan of home',
  };
  await expect.poll(objects).toMatchObject(decided);
  // The second diary is looked for by content, so the test does not depend on the name given to
  // the copy.
  await expect.poll(async () => Object.values(await objects())).toContain('diary of the laptop');

  // The version of yesterday was better.
  await laptop.press('Show history for Notes');
  const files = laptop.card.getByRole('button', { name: /^Files of/ });
  await files.last().click();
  await laptop.press('Show versions for plan');
  const versions = laptop.page.getByRole('dialog', { name: 'S3 version recovery' });
  // The last button belongs to the oldest of plan 1, plan 2 and plan of home, as the check for
  // plan 1 below shows.
  await versions
    .getByRole('button', { name: /^Rollback/ })
    .last()
    .click();
  await approveCosts(laptop.page);
  await expect.poll(objects).toMatchObject({ ...decided, plan: 'plan 1' });
  await home.pull();
  const final = await objects();
  // Four decided files and the extra copy of diary make five.
  expect(Object.keys(final)).toHaveLength(5);
  // The laptop is given no pull here, unlike home, and must still hold plan 1 in its folder.
  expect(laptop.files()).toEqual(final);
  expect(home.files()).toEqual(final);
  await laptop.card
    .getByText(/1 down/)
    .first()
    .waitFor();
});
