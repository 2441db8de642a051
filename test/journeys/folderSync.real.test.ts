/*
 * Sets up a folder profile through the window and then changes files on disk, expecting the bucket
 * to follow without further clicks. A large upload is then stalled and the program killed, and a
 * second start on the same user data must finish it from the parts already stored. In both cases a
 * local AWS runs, but in the second the objects live on a server of their own, and the AWS one is
 * there to show that it receives no requests. The steps build on each other: each comparison
 * starts from the bucket state that the one before has established.
 */
import { once } from 'node:events';
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import {
  CreateBucketCommand,
  GetObjectCommand,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  ListObjectsV2Command,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp } from '../support/launchApp.ts';
import { signInToServer } from '../support/signInToServer.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'backup';
const MiB = 1024 ** 2;
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

/** The small objects with their contents, and of the others how large they are. */
async function copyOf(client: S3Client): Promise<Record<string, string | number>> {
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket, Prefix: 'trip/' }));
  // The key "trip/" itself would be a folder marker, not a file. "trip/days/2.txt" becomes
  // "days/2.txt", so the result can be compared with paths in the local folder.
  const found = Contents.filter(({ Key }) => Key !== 'trip/').map(async ({ Key, Size = 0 }) => {
    const name = Key!.slice('trip/'.length);
    // The film is compared by its size alone, which spares every poll a download of 101 MiB.
    if (Size > MiB) return [name, Size];
    const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
    return [name, await Body!.transformToString()];
  });
  return Object.fromEntries(await Promise.all(found));
}

it.each([
  ['at AWS', true],
  ['on a compatible server', false],
])(
  'a folder keeps its own copy %s, also when the program is killed in a large upload',
  async (_, isAtAws) => {
    await using amazon = await startLocalAws();
    await using own = isAtAws ? undefined : await startLocalAws();
    // Whatever the test checks in the bucket goes through this one, whichever server the program
    // is signed in to.
    const storage = own ?? amazon;
    const client = storage.client();
    await client.send(new CreateBucketCommand({ Bucket }));
    const folder = join(temporaryFolder(), 'Trip');
    // Creates missing parent folders first, as "days/1+ü.txt" needs one that does not exist yet.
    const write = (name: string, content: string | Buffer) => {
      mkdirSync(dirname(join(folder, name)), { recursive: true });
      writeFileSync(join(folder, name), content);
    };
    for (const name of ['map.txt', 'days/1+ü.txt', 'days/2.txt', 'notes.txt']) write(name, name);

    const userDataDir = temporaryFolder();
    const launch = async () => {
      const env = { ...amazon.env, CORVANE_DEMO_SESSION: isAtAws ? '1' : '' };
      const app = await launchApp({ userDataDir, env, dialogs: [{ choose: [folder] }] });
      if (own) await signInToServer(app.page, own);
      if (own) await app.page.reload();
      return app;
    };
    const { page, main } = await launch();
    if (own) await press(page, 'Show everything');
    await press(page, `Select bucket: ${Bucket}`);
    await press(page, 'Folder Sync');
    const dialog = page.getByRole('dialog', { name: 'Folder Sync' });
    await dialog.getByRole('button', { name: 'Choose local folder' }).click();
    // The name is filled in from the chosen folder some time after the click, so it is polled
    // rather than read once.
    await expect.poll(() => dialog.getByLabel('Profile Name').inputValue()).toBe('Trip');
    await dialog.getByLabel('S3 Prefix').fill('trip');
    await dialog.getByRole('button', { name: /^Safety/ }).click();
    await dialog.getByRole('checkbox', { name: /^Mirror local deletions/ }).click();
    await dialog.getByRole('button', { name: 'Create Profile' }).click();

    const preview = page.getByRole('dialog', { name: 'First sync preview' });
    await preview.getByText('days/2.txt').waitFor();
    // The preview is already open here, and nothing may have been uploaded before the user starts
    // the sync.
    expect(await copyOf(client)).toEqual({});
    await preview.getByRole('button', { name: 'Start sync' }).click();
    if (isAtAws) await approveCosts(page);
    const card = dialog.getByRole('listitem', { name: 'Trip' });
    // Without exact, any longer text that contains "synced" would do as well.
    await card.getByText('Synced', { exact: true }).waitFor();
    const first = {
      'map.txt': 'map.txt',
      'days/1+ü.txt': 'days/1+ü.txt',
      'days/2.txt': 'days/2.txt',
      'notes.txt': 'notes.txt',
    };
    expect(await copyOf(client)).toEqual(first);

    // Nobody asks for anything from here on.
    write('notes.txt', 'We have arrived.');
    // The content stays "days/2.txt" while the name changes, which is why the expected object
    // below has a text that does not match its key.
    renameSync(join(folder, 'days/2.txt'), join(folder, 'second day.txt'));
    rmSync(join(folder, 'map.txt'));
    const second = {
      'days/1+ü.txt': 'days/1+ü.txt',
      'notes.txt': 'We have arrived.',
      'second day.txt': 'days/2.txt',
    };
    await expect.poll(() => copyOf(client)).toEqual(second);
    // The renamed file has reached its new key without its content being sent again in a
    // PutObject.
    expect(storage.requests({ operation: 'PutObject', key: 'trip/second day.txt' })).toEqual([]);

    // The answer to part 7 never comes, so the upload cannot complete and there is time to kill
    // the program in the middle of it.
    storage.fault({ operation: 'UploadPart', query: { partNumber: '7' } }, { delay: new Promise(() => {}) });
    write('film.mov', Buffer.alloc(101 * MiB, 'a film '));
    const sentParts = () =>
      storage.requests({ operation: 'UploadPart', status: 200 }).map(({ query }) => query.partNumber);
    await expect.poll(() => sentParts().length).toBeGreaterThan(5);
    const ended = once(main, 'exit');
    main.kill('SIGKILL');
    await ended;
    // Taken before the reset, because the check further down counts on the record starting empty
    // for the second program.
    const before = sentParts();
    storage.reset();

    await using again = await launch();
    await expect.poll(() => copyOf(client)).toEqual({ ...second, 'film.mov': 101 * MiB });
    // No part may be stored twice. With parts 1 to 6 before the kill and 7 to 21 after it, the set
    // has 21 members and the sum is 6 + 15 = 21; if part 6 were sent again, the sum would be 22
    // against 21.
    expect(new Set([...before, ...sentParts()]).size).toBe(before.length + sentParts().length);
    // An upload begun anew would leave the interrupted one behind in this list. The SDK gives
    // undefined rather than an empty array when there are none.
    expect((await client.send(new ListMultipartUploadsCommand({ Bucket }))).Uploads ?? []).toEqual([]);
    const { Metadata } = await client.send(new HeadObjectCommand({ Bucket, Key: 'trip/film.mov' }));
    expect(Metadata).toHaveProperty('content-md5');
    expect(again.main.output()).not.toContain('Error');
    if (own) expect(amazon.requests()).toEqual([]);
  },
);
