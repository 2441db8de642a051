/*
 * Opens an object in a small editor registered with the desktop, changes the local copy as real
 * editors do, and waits for the text to arrive in the bucket. The first test covers saves in a row
 * and a conflict with somebody else's change; the second kills the program before, during and
 * after an upload. All tests share one server, whose faults, records and contents are cleared
 * before each of them. The editor writes down the path that it was given, and that is how a test
 * learns where the local copy lies.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  ListMultipartUploadsCommand,
  ListPartsCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const MiB = 2 ** 20;
const patience = 25_000;
// Holds for each `expect.poll` below, as a save reaches the bucket only some time after the file
// was written.
vi.setConfig({ expect: { poll: { timeout: patience } } });

let aws: LocalAws;
const place = { Bucket: 'photos', Key: 'list.md' };

beforeAll(async () => {
  aws = await startLocalAws();
});
beforeEach(async () => {
  // Faults go first, so that none left by an earlier test can hit the erasing or the new bucket.
  aws.reset();
  await aws.erase();
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
afterAll(() => aws.stop());

const put = (Body: string, more = {}) => aws.client().send(new PutObjectCommand({ ...place, Body, ...more }));
const get = async () => {
  const { Body, ...rest } = await aws.client().send(new GetObjectCommand(place));
  return { ...rest, text: await Body!.transformToString() };
};
const textNow = async () => (await get()).text;

/** Of an upload that goes on. */
async function countStoredParts(): Promise<number> {
  const client = aws.client();
  const { Uploads = [] } = await client.send(new ListMultipartUploadsCommand({ Bucket: 'photos' }));
  // A test has at most one upload open at a time, so the first is the one. None at all counts as
  // zero parts, which lets a caller poll from before the upload begins.
  const [upload] = Uploads;
  if (!upload) return 0;
  const { Parts = [] } = await client.send(new ListPartsCommand({ ...place, UploadId: upload.UploadId }));
  return Parts.length;
}

/** An editor that the system has for notes: it only writes down what it was given. */
function installEditor() {
  const folder = temporaryFolder();
  const opened = join(folder, 'opened');
  const editor = join(folder, 'editor');
  // The mode makes the script executable, without which the desktop could not start it. `$1` is
  // the shell's first argument; only `${opened}` is filled in here.
  writeFileSync(editor, `#!/bin/sh\necho "$1" >> '${opened}'\n`, { mode: 0o755 });
  const data = join(folder, 'data');
  const config = join(folder, 'config');
  for (const path of [join(data, 'applications'), config]) mkdirSync(path, { recursive: true });
  // `%f` is replaced by the path of the file to open, which thus becomes the script's first
  // argument.
  writeFileSync(
    join(data, 'applications', 'notes-editor.desktop'),
    `[Desktop Entry]\nType=Application\nName=Notes\nExec=${editor} %f\nMimeType=text/markdown;text/plain;\n`,
  );
  // Makes the entry the default for both types, whichever of them the system takes a `.md` file
  // for.
  const types = ['text/markdown', 'text/plain'].map((type) => `${type}=notes-editor.desktop\n`);
  writeFileSync(join(config, 'mimeapps.list'), `[Default Applications]\n${types.join('')}`);
  return {
    env: { XDG_DATA_HOME: data, XDG_CONFIG_HOME: config, DISPLAY: ':99' },
    async file(): Promise<string> {
      await expect.poll(() => existsSync(opened)).toBe(true);
      return readFileSync(opened, 'utf8').trim();
    },
  };
}

/** As editors do it: in place, by way of a new file, and after a backup. */
const waysOfSaving = [
  writeFileSync,
  (path: string, text: string) => {
    // The rename puts another file in the place of the old one, so watching the old file itself
    // would miss this save.
    writeFileSync(`${path}.new`, text);
    renameSync(`${path}.new`, path);
  },
  (path: string, text: string) => {
    // For a moment nothing lies at the path, which must not be taken for the end of the file.
    renameSync(path, `${path}~`);
    writeFileSync(path, text);
    rmSync(`${path}~`);
  },
];

async function edit(page: Page): Promise<void> {
  await page.getByRole('row', { name: 'Open object list.md' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Edit in local app' }).click();
  await approveCosts(page);
}

const openBucket = (page: Page) => page.getByRole('button', { name: 'Select bucket: photos' }).click();

it('an object opens in the user’s own program, and ten saves in a row arrive', async () => {
  // A PUT to S3 replaces the object together with its properties, so each save has to send these
  // along. The type is an unusual one that could not be guessed from the ending `.md`.
  await put('first', {
    ContentType: 'text/x-notes',
    StorageClass: 'STANDARD_IA',
    Metadata: { author: 'Ana' },
    Tagging: 'topic=sea',
  });
  const editor = installEditor();
  await using app = await launchApp({ env: { ...aws.env, ...editor.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  await openBucket(page);
  await edit(page);
  const path = await editor.file();
  for (let number = 1; number <= 10; number++) {
    // The remainder picks the way: saves 1, 4, 7 and 10 go through a new file, 2, 5 and 8 make a
    // backup, and 3, 6 and 9 write in place. Each must arrive before the next, so none can be
    // hidden by its successor.
    waysOfSaving[number % waysOfSaving.length]!(path, `save ${number}`);
    await expect.poll(textNow).toBe(`save ${number}`);
  }
  expect(await get()).toMatchObject({
    ContentType: 'text/x-notes',
    StorageClass: 'STANDARD_IA',
    Metadata: { author: 'Ana' },
  });
  expect((await aws.client().send(new GetObjectTaggingCommand(place))).TagSet).toEqual([
    { Key: 'topic', Value: 'sea' },
  ]);

  // A colleague is faster.
  await put('theirs');
  // The program last knew `save 10`, while the bucket now holds `theirs`; it has to ask before it
  // overwrites that.
  writeFileSync(path, 'mine');
  const question = page.getByRole('dialog', { name: 'Someone else changed this object' });
  await question.getByRole('button', { name: 'Keep theirs' }).click();
  await question.waitFor({ state: 'detached' });
  // The local copy must follow the choice, or the next save would start from the rejected text.
  expect(readFileSync(path, 'utf8')).toBe('theirs');
  expect(await textNow()).toBe('theirs');
});

it('a save arrives once, whenever the program is killed', async () => {
  const userDataDir = temporaryFolder();
  const editor = installEditor();
  const launch = async () => {
    const app = await launchApp({
      userDataDir,
      env: { ...aws.env, ...editor.env, CORVANE_DEMO_SESSION: '1' },
    });
    await openBucket(app.page);
    return app;
  };
  await put('first');
  let app = await launch();
  await edit(app.page);
  const path = await editor.file();

  /** Starts the program again, and goes on by way of its warning. */
  const goOn = async () => {
    const { main } = app;
    main.kill('SIGKILL');
    await once(main, 'exit');
    // Comes after the exit, so that a request held by a fault cannot get through from the old
    // program. It also starts the record anew: later counts cover the new program alone.
    aws.reset();
    app = await launch();
    const warning = app.page.getByText('1 edit session is paused with unsaved changes');
    await warning.waitFor();
    await app.page.getByRole('button', { name: 'Review', exact: true }).click();
    await app.page.getByRole('button', { name: 'Resume editing list.md' }).click();
  };

  // Before anything is sent.
  writeFileSync(path, 'second');
  await goOn();
  await expect.poll(textNow).toBe('second');

  // In the middle: what has arrived is not sent again.
  const film = randomBytes(8 * MiB).toString('hex');
  // Eight MiB as hex digits are 16 MiB of text. Two parts get through and the next are held for 60
  // seconds, longer than any poll waits.
  aws.fault({ operation: 'UploadPart' }, { after: 2, delay: 60_000 });
  writeFileSync(path, film);
  await expect.poll(countStoredParts).toBe(2);
  await goOn();
  await expect.poll(async () => (await textNow()) === film).toBe(true);
  // Counted since the restart: two parts were stored before and two came now. Starting over would
  // have taken four.
  expect(aws.requests('UploadPart')).toHaveLength(2);

  // Right after: it has arrived, but nobody was told.
  aws.fault({ operation: 'PutObject' }, { cutReplyAfter: 0, freeze: true });
  writeFileSync(path, 'last');
  // The object is stored although its reply was cut, so the bucket has the text while the program
  // still waits for an answer.
  await expect.poll(textNow).toBe('last');
  await goOn();
  await app.page.getByText('Your last save had already reached S3').waitFor();
  expect(aws.requests('PutObject')).toEqual([]);
  // Closed by hand, because `app` is reassigned at each restart and `await using` allows only
  // constants.
  await app.close();
});
