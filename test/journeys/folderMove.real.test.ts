/*
 * Fills a bucket with a folder of small objects, renames that folder through the program's window,
 * kills the program part of the way, and lets a second start resume the move. The cases share one
 * test body and differ in their Place, which gives the storage and a way to launch against it.
 * Both launches get the same user data folder, since the second has to find the move that the
 * first began. At the end the bucket's contents are compared with what was put in, and the
 * recorded requests show whether an original was ever deleted too early.
 */
import { once } from 'node:events';
import {
  CreateBucketCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it, vi } from 'vitest';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { type AwsRequest, type LocalAws, startLocalAws } from '../aws/index.ts';
import { type BenchServer, startBenchServer } from '../bench/s3Server.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'photos';
/**
 * Index 31 gives "day 1/31+ü.jpg": the names spread over 30 subfolders and stay unique through the
 * index. The space, the plus and the ü are characters that go wrong when a key is encoded badly on
 * its way into a copy request.
 */
const nameOf = (_: unknown, index: number) => `day ${index % 30}/${index}+ü.jpg`;
/** Moving so many takes as long as the machine is busy: only the whole test has an end. */
const longest = 240_000;
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();
/**
 * A text may stand in several places at once, and waitFor on more than one match would throw,
 * hence first().
 */
const told = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();

/** What users have noted of an object. */
const notesOn = (name: string) => ({
  ContentType: 'image/jpeg',
  Metadata: { camera: `number ${name.length}` },
});

async function fill(client: S3Client, names: string[]): Promise<void> {
  await client.send(new CreateBucketCommand({ Bucket }));
  await inLanes(8, names, (name) =>
    client.send(
      new PutObjectCommand({
        Bucket,
        Key: `trip/${name}`,
        Body: name,
        Tagging: 'year=2026',
        ...notesOn(name),
      }),
    ),
  );
  // This key begins with "trip" but not with "trip/", so a move that compares prefixes without the
  // slash would take it along.
  await client.send(new PutObjectCommand({ Bucket, Key: 'trip.txt', Body: 'stays' }));
}

/** All that the bucket holds, with what its users have noted. */
async function look(client: S3Client): Promise<Record<string, unknown>> {
  const found: Record<string, unknown> = {};
  let StartAfter: string | undefined;
  do {
    const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket, StartAfter }));
    await inLanes(8, Contents, async ({ Key = '', Size }) => {
      const { ContentType, Metadata } = await client.send(new HeadObjectCommand({ Bucket, Key }));
      const { TagSet } = await client.send(new GetObjectTaggingCommand({ Bucket, Key }));
      found[Key] = { Size, ContentType, Metadata, TagSet };
    });
    // The last key of a page is where the next one starts. An empty page has no last key, which
    // ends the loop, so even a bucket that fits on one page costs a second, empty listing.
    StartAfter = Contents.at(-1)?.Key;
  } while (StartAfter);
  return found;
}

/**
 * Returns as soon as the move is reported as started, not when it is done, so that the caller can
 * interrupt it.
 */
async function rename({ page }: RunningApp, isAtAws: boolean): Promise<void> {
  if (!isAtAws) await press(page, 'Skip for now');
  await press(page, `Select bucket: ${Bucket}`);
  await page.getByRole('row', { name: 'Open folder trip/' }).hover();
  await press(page, 'Rename or move folder trip/');
  await page.getByLabel('New folder path').fill('holidays/2026');
  await press(page, 'Review move');
  await page.getByRole('checkbox', { name: /^I reviewed the object count/ }).click();
  await press(page, 'Start move');
  await told(page, 'Folder move started');
}

const isOf = (request: AwsRequest, operation: string, key: string) =>
  request.operation === operation && request.key === key;

/** Whether each original went only after a look at its copy, and nothing was copied again after that. */
function checkOrder(requests: AwsRequest[], names: string[]): void {
  for (const name of names) {
    const [from, to] = [`trip/${name}`, `holidays/2026/${name}`];
    // Requests stay in the order in which they were recorded, so positions in this list can be
    // compared as times.
    const own = requests.filter(({ key }) => key === from || key === to);
    const copy = own.findIndex((request) => isOf(request, 'CopyObject', to));
    // The first successful look after the first copy. The looks that look() itself takes come
    // after the deletes, so they cannot stand in for one that the program left out.
    const seen = own.findIndex(
      (request, index) => index > copy && isOf(request, 'HeadObject', to) && request.status === 200,
    );
    const deleted = own.findIndex((request) => isOf(request, 'DeleteObject', from));
    const last = own.findLastIndex((request) => isOf(request, 'CopyObject', to));
    // A copy, a second copy after the restart, a look and a delete give copy 0, last 1, seen 2 and
    // deleted 3, which passes. Whatever is missing has index -1 and fails one of the comparisons.
    // The name is in the array so that a failure tells which object it was.
    expect([name, copy >= 0 && copy < seen && seen < deleted && last < seen]).toEqual([name, true]);
  }
}

/** Where the folder is, and how those who keep it there start the program. */
interface Place {
  storage: LocalAws | BenchServer;
  launch(userDataDir: string): Promise<RunningApp>;
}

async function atAws(): Promise<Place> {
  const storage = await startLocalAws();
  const env = { ...storage.env, CORVANE_DEMO_SESSION: '1' };
  return { storage, launch: (userDataDir) => launchApp({ userDataDir, env }) };
}

async function onCompatibleServer(): Promise<Place> {
  const storage = await startBenchServer();
  const launch = async (userDataDir: string) => {
    const app = await launchApp({ userDataDir });
    await signInToServer(app.page, storage);
    await app.page.reload();
    return app;
  };
  return { storage, launch };
}

it.each([
  // The local AWS takes four times as long for each: these fill a page and begin another.
  ['at AWS', 700, atAws],
  ['on a compatible server', 1200, onCompatibleServer],
])('users rename a folder %s, also when the program is killed on the way', async (_, count, start) => {
  const { storage, launch } = await start();
  // Disposal runs in reverse order of declaration, so the second program closes before the storage
  // it talks to.
  await using _storage = storage;
  const client = storage.client();
  const names = Array.from({ length: count }, nameOf);
  await fill(client, names);
  const userDataDir = temporaryFolder();

  const first = await launch(userDataDir);
  await rename(first, start === atAws);
  // In the middle of the second page.
  await vi.waitUntil(() => storage.requests('DeleteObject').length > 600, { timeout: longest });
  // Listening starts before the kill, or the exit could pass unnoticed. Waiting for it keeps two
  // programs from using one user data folder at the same time.
  const ended = once(first.main, 'exit');
  first.main.kill('SIGKILL');
  await ended;

  await using second = await launch(userDataDir);
  const { page } = second;
  await press(page, /^Transfers:/);
  const row = page.getByRole('listitem', { name: /^Folder move:/ });
  await row.getByText('Interrupted').waitFor();
  await row.getByRole('button', { name: /^Resume/ }).click();
  await row.getByText('Completed').waitFor({ timeout: longest });
  // 1200 is shown as "1,200". The totals have to cover the whole move, including what was done
  // before the kill.
  const all = count.toLocaleString('en');
  await row.getByText(` · ${all} objects · ${all} moved · ${all} checksum`).waitFor();

  const TagSet = [{ Key: 'year', Value: '2026' }];
  // Size counts bytes while the camera note counts characters: the ü is one character but two
  // bytes, so both numbers differ for the same name.
  const moved = names.map((name) => [
    `holidays/2026/${name}`,
    { Size: Buffer.byteLength(name), TagSet, ...notesOn(name) },
  ]);
  // Since toEqual allows no further keys, this also proves that nothing is left under "trip/".
  expect(await look(client)).toEqual({
    ...Object.fromEntries(moved),
    'trip.txt': expect.objectContaining({ Size: 5 }),
  });
  checkOrder(storage.requests(), names);
});
