/*
 * Runs one journey through a bucket four times: against a local AWS and against an S3-compatible
 * server, with the mouse and with the keyboard. A Storage brings the server, a client to look
 * behind the app's back, and its own way to sign in. A Hand turns "use" and "write" into clicks or
 * key presses, so the journey itself is written once. What the window shows is checked along the
 * way, and the keys left in the bucket at the end.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Locator, Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { startBenchServer } from '../bench/s3Server.ts';
import { launchApp } from '../support/launchApp.ts';

/** Works with the window as a user does: by mouse, or by keyboard alone. */
interface Hand {
  use(control: Locator): Promise<void>;
  write(field: Locator, text: string): Promise<void>;
}

/**
 * Filling replaces the whole text of the field, as the keyboard's version does by selecting it
 * first.
 */
const mouse = (): Hand => ({
  use: (control) => control.click(),
  async write(field, text) {
    await field.click();
    await field.fill(text);
  },
});

/** Walks with Tab until the control has the focus, so that what it cannot reach fails. */
const keyboard = (page: Page): Hand => {
  const reach = async (control: Locator) => {
    // The control must be there before the walk starts, or the steps would be used up on a page
    // that is still loading.
    await control.waitFor();
    const hasFocus = () => control.evaluate((element) => element === document.activeElement);
    // The focus is checked before the first Tab, so a control that already has it costs no step.
    // After 100 presses without success the walk gives up, which also ends an endless round
    // through the page.
    for (let steps = 0; !(await hasFocus()); steps++) {
      if (steps === 100) throw new Error(`Tab does not lead to ${control}.`);
      await page.keyboard.press('Tab');
    }
  };
  return {
    async use(control) {
      await reach(control);
      // Browsers toggle a checkbox with Space and not with Enter, while buttons take both.
      await page.keyboard.press((await control.getAttribute('role')) === 'checkbox' ? 'Space' : 'Enter');
    },
    async write(field, text) {
      await reach(field);
      // Selects what the field already holds, so that typing replaces it.
      await page.keyboard.press('ControlOrMeta+a');
      await page.keyboard.type(text);
    },
  };
};

/**
 * The env is set just for AWS, and the journey takes its presence as the sign that actions cost
 * money and must be approved.
 */
interface Storage extends AsyncDisposable {
  client: S3Client;
  env?: NodeJS.ProcessEnv;
  signIn(page: Page, hand: Hand): Promise<void>;
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

async function amazon(): Promise<Storage> {
  const aws = await startLocalAws();
  // A home folder of its own keeps the profile that is saved during sign-in out of the real user's
  // home.
  const home = mkdtempSync(join(tmpdir(), 'corvane-browse-'));
  const { accessKeyId, secretAccessKey } = aws.credentials;
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  return {
    client,
    env: { ...aws.env, HOME: home, USERPROFILE: home },
    async signIn(page, hand) {
      await hand.use(page.getByRole('main').getByRole('button', { name: 'Use Access Keys' }));
      await hand.write(page.getByLabel('Profile Name'), 'work');
      await hand.write(page.getByLabel('AWS Access Key ID'), accessKeyId);
      await hand.write(page.getByLabel('AWS Secret Access Key'), secretAccessKey);
      await hand.write(page.getByLabel('AWS Region'), 'us-east-1');
      // The focus is still in the last field, so Enter submits the form with either hand.
      await page.keyboard.press('Enter');
    },
    // The folder goes after the server has stopped. The retries help where a file in it is still
    // held for a moment, as happens on Windows.
    async [Symbol.asyncDispose]() {
      await aws.stop();
      rmSync(home, { recursive: true, maxRetries: 3 });
    },
  };
}

async function compatibleServer(): Promise<Storage> {
  const server = await startBenchServer({ buckets: { photos: {} } });
  return {
    client: server.client(),
    async signIn(page, hand) {
      await hand.use(button(page, 'Home workspace'));
      await hand.use(button(page, 'S3-compatible'));
      await hand.write(page.getByLabel('S3-compatible endpoint URL'), server.endpoint);
      await hand.write(page.getByLabel('Compatible access key ID'), server.credentials.accessKeyId);
      await hand.write(page.getByLabel('Compatible secret access key'), server.credentials.secretAccessKey);
      await page.keyboard.press('Enter');
      // Here the costs are approved as a part of signing in. The later actions on this server ask
      // for no approval.
      await approve(page, hand);
    },
    [Symbol.asyncDispose]: () => server[Symbol.asyncDispose](),
  };
}

/** Agrees to what the action may cost. */
async function approve(page: Page, hand: Hand): Promise<void> {
  await hand.use(page.getByRole('checkbox', { name: 'Acknowledge estimated AWS charges' }));
  await hand.use(button(page, 'Continue with operation'));
}

describe.each([
  ['AWS', amazon],
  ['a compatible server', compatibleServer],
] as const)('on %s', (_, start) => {
  it.each([
    ['mouse', mouse, false],
    ['keyboard', keyboard, true],
  ] as const)(
    'users sign in, look at a file, share, rename and delete it, and make a folder by %s',
    async (_, handOf, motion) => {
      // Declared before the app, so it is disposed after it: the window closes first, then its
      // server stops.
      await using storage = await start();
      const { client } = storage;
      for (const Key of ['trip/day one.txt', 'trip/day two.txt', 'cover.txt'])
        await client.send(new PutObjectCommand({ Bucket: 'photos', Key, Body: `This is ${Key}` }));
      // Asks the server itself, so the final check does not rest on what the window claims.
      const keys = async () =>
        (await client.send(new ListObjectsV2Command({ Bucket: 'photos' }))).Contents?.map(({ Key }) => Key);

      await using app = await launchApp({ env: storage.env ?? {}, motion });
      const { page } = app;
      const hand = handOf(page);
      const row = (name: string) => page.getByRole('row', { name, exact: true });
      await storage.signIn(page, hand);
      await hand.use(button(page, 'Skip for now'));
      await hand.use(button(page, 'Select bucket: photos'));
      await hand.use(row('Open folder trip/'));
      // Only AWS bills what follows.
      const approveCosts = async () => {
        if (storage.env) await approve(page, hand);
      };

      await hand.use(row('Open object day one.txt'));
      await page.getByText('This is trip/day one.txt').waitFor();
      await hand.use(button(page, 'Generate presigned URL'));
      await hand.use(button(page, 'Generate URL'));
      const link = await page.getByLabel('Generated presigned URL').inputValue();
      // The link is fetched outside the app without credentials, which works just when its
      // signature is right.
      expect(await (await fetch(link)).text()).toBe('This is trip/day one.txt');
      // One Escape for the dialog with the link, one for the view of the file beneath it.
      await page.keyboard.press('Escape');
      await page.keyboard.press('Escape');

      await hand.use(button(page, 'More actions for day one.txt'));
      await page.getByRole('menuitem', { name: 'Rename' }).press('Enter');
      await hand.write(page.getByLabel('New name'), 'Monday.txt');
      await page.keyboard.press('Enter');
      await approveCosts();
      await row('Open object Monday.txt').waitFor();

      await hand.use(button(page, 'Delete day two.txt'));
      await hand.use(button(page, 'Delete'));
      // Waits for the row to go, since the list changes some time after the click.
      await row('Open object day two.txt').waitFor({ state: 'detached' });

      await hand.use(button(page, 'New folder'));
      await hand.write(page.getByLabel('Folder Name'), 'Evenings');
      await page.keyboard.press('Enter');
      await approveCosts();
      await row('Open folder Evenings/').waitFor();
      // S3 sorts keys by their bytes, so "trip/Evenings/" comes before "trip/Monday.txt". Day one
      // has its new name, day two is gone, and the folder is an empty object whose key ends in a
      // slash.
      expect(await keys()).toEqual(['cover.txt', 'trip/Evenings/', 'trip/Monday.txt']);
    },
  );
});
