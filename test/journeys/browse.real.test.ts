import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Locator, Page } from 'playwright-core';
import { describe, expect, it, onTestFinished } from 'vitest';
import type { Fault } from '../aws/faults.ts';
import { startLocalAws } from '../aws/index.ts';
import { pictures } from '../aws/sampleData/pictures.ts';
import { startBenchServer } from '../bench/s3Server.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';

/** Works with the window as a user does: by mouse, or by keyboard alone. */
interface Hand {
  use(control: Locator): Promise<void>;
  write(field: Locator, text: string): Promise<void>;
}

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
    await control.waitFor();
    const hasFocus = () => control.evaluate((element) => element === document.activeElement);
    for (let steps = 0; !(await hasFocus()); steps++) {
      if (steps === 100) throw new Error(`Tab does not lead to ${control}.`);
      await page.keyboard.press('Tab');
    }
  };
  return {
    async use(control) {
      await reach(control);
      await page.keyboard.press((await control.getAttribute('role')) === 'checkbox' ? 'Space' : 'Enter');
    },
    async write(field, text) {
      await reach(field);
      await page.keyboard.press('ControlOrMeta+a');
      await page.keyboard.type(text);
    },
  };
};

interface Storage extends AsyncDisposable {
  client: S3Client;
  env?: NodeJS.ProcessEnv;
  signIn(page: Page, hand: Hand): Promise<void>;
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

async function amazon(): Promise<Storage> {
  const aws = await startLocalAws();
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
      await page.keyboard.press('Enter');
    },
    async [Symbol.asyncDispose]() {
      await aws.stop();
      rmSync(home, { recursive: true, maxRetries: 3 });
    },
  };
}

async function ownServer(): Promise<Storage> {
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
  ['a server of their own', ownServer],
] as const)('on %s', (_, start) => {
  it.each([
    ['mouse', mouse, false],
    ['keyboard', keyboard, true],
  ] as const)(
    'users sign in, look at a file, share, rename and delete it, and make a folder by %s',
    async (_, handOf, motion) => {
      await using storage = await start();
      const { client } = storage;
      for (const Key of ['trip/day one.txt', 'trip/day two.txt', 'cover.txt'])
        await client.send(new PutObjectCommand({ Bucket: 'photos', Key, Body: `This is ${Key}` }));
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

      await hand.use(row('Open object day one.txt'));
      await page.getByText('This is trip/day one.txt').waitFor();
      await hand.use(button(page, 'Generate presigned URL'));
      await hand.use(button(page, 'Generate URL'));
      const link = await page.getByLabel('Generated presigned URL').inputValue();
      expect(await (await fetch(link)).text()).toBe('This is trip/day one.txt');
      await page.keyboard.press('Escape');
      await page.keyboard.press('Escape');

      await hand.use(button(page, 'More actions for day one.txt'));
      await page.getByRole('menuitem', { name: 'Rename' }).press('Enter');
      await hand.write(page.getByLabel('New name'), 'Monday.txt');
      await page.keyboard.press('Enter');
      await approve(page, hand);
      await row('Open object Monday.txt').waitFor();

      await hand.use(button(page, 'Delete day two.txt'));
      await hand.use(button(page, 'Delete'));
      await row('Open object day two.txt').waitFor({ state: 'detached' });

      await hand.use(button(page, 'New folder'));
      await hand.write(page.getByLabel('Folder Name'), 'Evenings');
      await page.keyboard.press('Enter');
      await approve(page, hand);
      await row('Open folder Evenings/').waitFor();
      expect(await keys()).toEqual(['cover.txt', 'trip/Evenings/', 'trip/Monday.txt']);
    },
  );
});

it('tells odd names apart: the object that is opened and deleted is the one that was meant', async () => {
  const odd = [
    ' blanks at the ends ',
    'blanks at the ends',
    'a//b',
    'a/b',
    '/leading',
    'leading',
    'one+two',
    'one two',
    'one%2Btwo',
    `"it's" <b>&amp;`,
    'Sommer 🌻',
    'long'.repeat(256),
  ];
  await using server = await startBenchServer({ buckets: { photos: {} } });
  const client = server.client();
  for (const [index, Key] of odd.entries()) {
    const text = { Body: `Text ${index}.`, ContentType: 'text/plain' };
    await client.send(new PutObjectCommand({ Bucket: 'photos', Key, ...text }));
  }
  await using app = await launchApp();
  const { page } = app;
  await signInToServer(page, server);
  await page.reload();
  await page.getByRole('button', { name: 'Skip for now' }).click();
  const row = (name: string) =>
    page.getByRole('row').and(page.locator(`[aria-label=${JSON.stringify(name)}]`));

  for (const [index, key] of odd.entries()) {
    await page.getByRole('button', { name: 'Select bucket: photos' }).click();
    const [, folders = '', name = ''] = /^(.*\/)?(.*)$/.exec(key)!;
    for (const folder of folders.match(/[^/]*\//g) ?? []) await row(`Open folder ${folder}`).click();
    await row(`Open object ${name}`).click();
    await page.getByText(`Text ${index}.`, { exact: true }).waitFor();
    await page.keyboard.press('Escape');

    await row(`Open object ${name}`).hover();
    await page.locator(`[aria-label=${JSON.stringify(`Delete ${name}`)}]`).click();
    await button(page, 'Delete').click();
    // The dialog hides the row from here until the object is gone.
    const left = async () =>
      (await client.send(new ListObjectsV2Command({ Bucket: 'photos' }))).Contents?.map(({ Key }) => Key) ??
      [];
    await expect.poll(async () => (await left()).toSorted()).toEqual(odd.slice(index + 1).toSorted());
    await row(`Open object ${name}`).waitFor({ state: 'detached' });
  }
});

it('shows pictures as thumbnails, small ones for large ones', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  const Body = await pictures['2026/Lofoten/First frost.png']!();
  await client.send(new PutObjectCommand({ Bucket: 'photos', Key: 'frost.png', Body }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await button(page, 'Select bucket: photos').click();
  await button(page, 'Gallery').click();
  const thumbnail = page.getByLabel('Open object frost.png').locator('img');
  const size = await thumbnail.evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    return [image.naturalWidth, image.naturalHeight];
  });
  expect(size).toEqual([256, 171]);
  await page.getByText('2 GETs').waitFor();
  await thumbnail.hover();
  const remove = button(page, 'Delete frost.png');
  await expect.poll(() => remove.evaluate((shown) => getComputedStyle(shown).opacity)).toBe('1');
});

it('says what stands in the way of a listing, and goes on once that is gone', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  await client.send(new PutObjectCommand({ Bucket: 'photos', Key: 'sunset.txt', Body: 'red' }));
  const userDataDir = mkdtempSync(join(tmpdir(), 'corvane-refusals-'));
  onTestFinished(() => rmSync(userDataDir, { recursive: true, maxRetries: 3 }));
  writeFileSync(
    join(userDataDir, 'zavu-2026-workbench.json'),
    JSON.stringify({ profileGuards: { demo: { readOnly: true, explicit: true } } }),
  );
  await using app = await launchApp({ userDataDir, env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await button(page, 'Select bucket: photos').click();
  const sunset = page.getByRole('row', { name: 'Open object sunset.txt' });
  await sunset.waitFor();

  const refusals: [fault: Fault, advice: string, wayOn: string][] = [
    [{ status: 403, code: 'AccessDenied' }, 'lacks the permission s3:ListBucket', 'Use another account'],
    [{ status: 400, code: 'ExpiredToken' }, 'sign-in has expired', 'Sign in again'],
    [{ status: 301, code: 'PermanentRedirect' }, 'is in another Region', 'Sign in again'],
    [{ cutReplyAfter: 0 }, 'AWS cannot be reached', 'TLS and proxy settings'],
  ];
  for (const [fault, advice, wayOn] of refusals) {
    const end = aws.fault({ operation: 'ListObjectsV2' }, fault);
    await page.reload();
    await button(page, 'Select bucket: photos').click();
    const refusal = page.getByRole('alert').filter({ hasText: advice });
    await refusal.getByRole('button', { name: wayOn }).waitFor();
    end();
    await refusal.getByRole('button', { name: 'Try again' }).click();
    await sunset.waitFor();
  }

  const createFolder = () =>
    page.evaluate(() => api.createFolder({ bucketName: 'photos', folderKey: 'new/' }));
  expect(await createFolder()).toMatchObject({ code: 'READ_ONLY_PROFILE' });
  await button(page, 'Allow changes for 15 minutes').click();
  await button(page, 'Allow changes for 15 minutes').waitFor({ state: 'detached' });
  expect(await createFolder()).toEqual({ success: true });
});
