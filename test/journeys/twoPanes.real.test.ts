/*
 * Makes a bucket equal to a local folder with the two-pane tool, first by an update that deletes
 * nothing, then by a mirror that does. The same journey runs at AWS, where costs are approved, and
 * on a compatible server, where they are not. Each action follows a fresh comparison, because the
 * program acts on what was reviewed. The test changes an object after one comparison and kills the
 * program during a later mirror, then lets a second start finish the work.
 */
import { once } from 'node:events';
import { mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'backup';
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();
const told = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
/**
 * With 12 MiB it is large enough to be sent in several parts, which the fault on part 2 below
 * relies on.
 */
const film = Buffer.alloc(12 * 1024 ** 2, 'a film of 12 MiB ');

/**
 * latin1 turns each byte into one character, so contents compare exactly even if they are not
 * text.
 */
function filesOf(folder: string): Record<string, string> {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((one) => one.isFile());
  const found = files.map(({ parentPath, name }) => {
    const path = join(parentPath, name);
    return [relative(folder, path), readFileSync(path, 'latin1')];
  });
  return Object.fromEntries(found);
}

async function objectsOf(client: S3Client): Promise<Record<string, string>> {
  const found: Record<string, string> = {};
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket }));
  // Downloads may finish in any order; each result is stored under its own key, so the order does
  // not matter.
  await inLanes(8, Contents, async ({ Key = '' }) => {
    const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
    found[Key] = Buffer.from(await Body!.transformToByteArray()).toString('latin1');
  });
  return found;
}

/** Puts the folder beside the bucket. */
async function openPanes(page: Page): Promise<void> {
  await press(page, 'More bucket actions');
  await page.getByRole('menuitem', { name: 'Developer tools' }).click();
  await press(page, /^Two-Pane Sync/);
  await page.getByRole('combobox', { name: 'Select bucket for right pane' }).click();
  await page.getByRole('option', { name: Bucket }).click();
  await page.getByRole('group', { name: 'left pane location type' }).getByText('Local').click();
  await told(page, 'days');
}

/** What the user does with the panes; where AWS bills something, the costs come before it. */
function panesOf({ page }: RunningApp, isAtAws: boolean) {
  const question = page.getByRole('alertdialog');
  const agree = async () => {
    if (isAtAws) await approveCosts(page);
  };
  return {
    async compare() {
      await press(page, 'Dry-run compare');
      await agree();
      await told(page, /paths reviewed$/);
    },
    async update() {
      await press(page, 'Apply update');
      await agree();
      // The copy replaces something, of which the costs have told.
      if (!isAtAws) await question.getByRole('button').last().click();
    },
    async mirror() {
      await press(page, 'Mirror target');
      await agree();
      await question.getByRole('button', { name: 'Mirror target' }).click();
    },
  };
}

it.each([
  ['at AWS', true],
  ['on a compatible server', false],
])(
  'users make a bucket %s like their folder, also when the program is killed on the way',
  async (_, isAtAws) => {
    // Runs in both cases: as the storage itself, or as a witness that a program signed in to
    // another server sends nothing to AWS.
    await using amazon = await startLocalAws();
    await using own = isAtAws ? undefined : await startLocalAws();
    const storage = own ?? amazon;
    const client = storage.client();
    const folder = temporaryFolder();
    const write = (name: string, content: string | Buffer) => {
      mkdirSync(dirname(join(folder, name)), { recursive: true });
      writeFileSync(join(folder, name), content);
    };
    const put = (Key: string, Body: string) => client.send(new PutObjectCommand({ Bucket, Key, Body }));

    await client.send(new CreateBucketCommand({ Bucket }));
    // gone.txt and theirs.txt exist in the bucket alone, days/1+ü.txt in the folder alone. Its
    // plus sign and umlaut must be encoded correctly in requests to arrive under the same key.
    for (const name of ['changed.txt', 'gone.txt', 'same.txt', 'theirs.txt']) await put(name, name);
    for (const name of ['changed.txt', 'same.txt', 'days/1+ü.txt']) write(name, name);
    write('changed.txt', 'changed');
    // An hour ahead, so the local file is clearly newer than the object, however close together
    // the two were written.
    const later = new Date(Date.now() + 3_600_000);
    utimesSync(join(folder, 'changed.txt'), later, later);

    const userDataDir = temporaryFolder();
    const launch = async () => {
      const env = { ...amazon.env, CORVANE_DEMO_SESSION: isAtAws ? '1' : '' };
      const app = await launchApp({ userDataDir, env, dialogs: [{ choose: [folder] }] });
      // Done at every launch, the one after the kill included.
      if (own) await signInToServer(app.page, own);
      if (own) await app.page.reload();
      return app;
    };
    const first = await launch();
    if (own) await press(first.page, 'Show everything');
    await press(first.page, `Select bucket: ${Bucket}`);
    await openPanes(first.page);
    const panes = panesOf(first, isAtAws);

    await panes.compare();
    await panes.update();
    // Copied are changed.txt and days/1+ü.txt; preserved are the two the folder lacks. same.txt is
    // equal on both sides and not counted.
    await told(first.page, 'Sync complete: 2 copied, 0 deleted, 2 preserved.');
    const { 'gone.txt': gone, 'theirs.txt': theirs, ...brought } = await objectsOf(client);
    expect([brought, gone, theirs]).toEqual([filesOf(folder), 'gone.txt', 'theirs.txt']);

    await panes.compare();
    // Changed between review and mirror, so the mirror must refuse to delete it, while gone.txt,
    // unchanged since the review, does go.
    await put('theirs.txt', 'new');
    await panes.mirror();
    await told(first.page, 'theirs.txt: Remote target changed after review');
    expect(await objectsOf(client)).toEqual({ ...filesOf(folder), 'theirs.txt': 'new' });

    write('film.mov', film);
    await panes.compare();
    // Part 2 never gets its answer, so the film cannot be completed and the mirror stays active
    // until the kill.
    storage.fault({ operation: 'UploadPart', query: { partNumber: '2' } }, { delay: new Promise(() => {}) });
    await panes.mirror();
    // With one part stored, the kill leaves an unfinished upload behind for the second run to deal
    // with.
    await expect
      .poll(() => storage.requests({ operation: 'UploadPart', status: 200 }).length)
      .toBeGreaterThan(0);
    const question = first.context.waitForEvent('page');
    await first.page.close({ runBeforeUnload: true });
    // The question is left unanswered: it has shown that the program warns, and the kill follows.
    await (await question).getByText(/^There (is|are) active/).waitFor();
    const ended = once(first.main, 'exit');
    first.main.kill('SIGKILL');
    await ended;
    // Takes the hold on part 2 away, without which the second run would hang as well.
    storage.reset();
    // Nothing is deleted before all else is there.
    const { 'film.mov': _film, ...arrived } = filesOf(folder);
    // The film is missing, as its upload was never completed, and theirs.txt is still there
    // although the folder lacks it.
    expect(await objectsOf(client)).toEqual({ ...arrived, 'theirs.txt': 'new' });

    await using second = await launch();
    await press(second.page, `Select bucket: ${Bucket}`);
    await openPanes(second.page);
    const again = panesOf(second, isAtAws);
    await again.compare();
    await again.mirror();
    // The film is copied, and theirs.txt is deleted this time, since the new comparison has seen
    // its changed content.
    await told(second.page, 'Sync complete: 1 copied, 1 deleted, 0 preserved.');
    expect(await objectsOf(client)).toEqual(filesOf(folder));
    const openUploads = async () =>
      (await client.send(new ListMultipartUploadsCommand({ Bucket }))).Uploads ?? [];
    // No unfinished upload may remain, neither from the killed run nor from this one.
    await expect.poll(openUploads).toEqual([]);
    if (own) expect(amazon.requests()).toEqual([]);
  },
);
