/*
 * Checks how folder sync deals with objects that it did not send itself: ordinary uploads of the
 * app, uploads in parts, encrypted objects and saves through a mount. For these the ETag or the
 * metadata may not tell the MD5 of the content, so the tests watch for needless downloads,
 * repeated comparisons and false matches. Most of them fill the bucket first, then run pulls and
 * pushes and look at counts, contents and the requests made.
 */
import { rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { putInParts } from '../../../../test/support/putInParts.ts';
import { saveThroughMount } from '../../../../test/support/saveThroughMount.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestFolderSync } from '../testFolderSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { head, objects, places, put } = testBucket(aws);
const inStep = { lastSyncStatus: 'success', lastSyncError: null };

/** Uploads a file as the window does when it is dropped there. */
async function upload(sync: TestFolderSync, name: string, content: string) {
  // This file lies outside the synced folder: the tests expect its content to arrive there by a
  // pull, or write it there themselves.
  const filePath = `${sync.home}/${name}`;
  writeFileSync(filePath, content);
  const owner = sync.identity.currentOwner()!;
  const address = { bucketName: 'photos', s3Key: `copy/${name}`, filePath, owner };
  expect(await sync.services.transfers.uploads.uploadSingleFile(address)).toMatchObject({ success: true });
}

test.each(places)(
  'what others or an ordinary upload have put at %s comes once, and can be edited and deleted here',
  async (_place, endpoint) => {
    using sync = new TestFolderSync(aws.credentials, endpoint);
    // The long text has 5 × 2,097,152 = 10,485,760 bytes, or 10 MiB.
    const contents = {
      'by hand': 'by hand',
      'by hand, in parts': 'parts'.repeat(2 * 1024 ** 2),
      encrypted: 'encrypted',
      'in parts': 'in parts',
      plain: 'plain',
    };
    const fill = async (prefix: string) => {
      const names = Object.entries(contents).map(([name, content]) => [prefix + name, content] as const);
      for (const [name, content] of names) {
        // The order matters: "by hand, in parts" fits both conditions and has to go through the
        // app's own upload.
        if (name.includes('by hand')) await upload(sync, name, content);
        else if (name.includes('in parts'))
          await putInParts(aws.client(), { Bucket: 'photos', Key: `copy/${name}`, Body: content });
        else
          await put(
            `copy/${name}`,
            content,
            name.includes('encrypted') ? { ServerSideEncryption: 'aws:kms' } : {},
          );
      }
      return Object.fromEntries(names);
    };
    // These five exist only in the bucket and must be downloaded; the five that follow also lie in
    // the folder with equal content and must be skipped.
    const there = await fill('');
    // The user has the files of both sides already.
    const both = await fill('both ');
    sync.write(both);
    const pull = () => sync.engine.pullProfile('photos', 'asked');
    expect(await pull()).toMatchObject({ ok: true, downloaded: 5, skipped: 5, conflicts: 0 });
    expect(sync.read()).toEqual({ ...there, ...both });
    const begun = aws.requests().length;
    expect(await pull()).toMatchObject({ downloaded: 0, skipped: 10 });
    expect(await sync.sync()).toEqual(inStep);
    // Once the first pull has noted all ten files, a pull and a push need only list the bucket: no
    // object is looked at or read again.
    expect(
      new Set(
        aws
          .requests()
          .slice(begun)
          .map(({ operation }) => operation),
      ),
    ).toEqual(new Set(['ListObjectsV2']));

    for (const name of Object.keys(there)) sync.write({ [name]: 'edited here' });
    for (const name of Object.keys(both)) rmSync(`${sync.folder}/${name}`);
    expect(await sync.sync()).toEqual(inStep);
    const edited = Object.keys(there).map((name) => [`copy/${name}`, 'edited here']);
    // An exact comparison: the five edits have arrived, and the five objects whose files were
    // deleted are gone.
    expect(await objects()).toEqual(Object.fromEntries(edited));
    expect(await pull()).toMatchObject({ downloaded: 0, conflicts: 0 });
  },
);

test('a push that cannot tell whether both sides are alike leaves that to a pull, which compares them once', async () => {
  using sync = new TestFolderSync(aws.credentials);
  // The ETag of an object sent in parts is not the MD5 of its content, so a push cannot compare it
  // with a file.
  for (const name of ['alike', 'other'])
    await putInParts(aws.client(), { Bucket: 'photos', Key: `copy/${name}`, Body: name });
  const byHand = 'parts'.repeat(2 * 1024 ** 2);
  await upload(sync, 'by hand', byHand);
  sync.write({ alike: 'alike', 'by hand': byHand, other: 'of us' });
  // Three files are there, but "by hand" is not among the conflicts: the app's own upload can be
  // recognized without reading it.
  expect(await sync.sync()).toMatchObject({ lastSyncError: '2 file(s) in conflict (waiting on user)' });
  // The first pull reads both objects, settles "alike" and notes the MD5 of "other" in its
  // conflict. The second reuses that as long as the ETag and the local file are the same, and the
  // push in between must not lose it.
  for (const _again of [1, 2]) {
    expect(await sync.engine.pullProfile('photos', 'automatic')).toMatchObject({ conflicts: 1 });
    expect(sync.store.conflicts.listConflictsForProfile('photos')).toMatchObject([{ relPath: 'other' }]);
    await sync.engine.syncProfile('photos', 'automatic');
  }
  const compared = aws.requests('GetObject').map(({ key }) => key);
  // One entry for each object shows that the second round read nothing.
  expect(compared.sort()).toEqual(['copy/alike', 'copy/other']);
});

test('what somebody has saved through a mount comes with its own time', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.store.profiles.saveProfile({ ...sync.profile, preserveFileMetadata: true });
  sync.write({ letter: 'teh' });
  // The file gets a time of one second after the start of 1970, which cannot be mistaken for that
  // of the later save.
  utimesSync(`${sync.folder}/letter`, 0, 1);
  expect(await sync.sync()).toEqual(inStep);
  // "teh" and "the" are equally long, so the size does not give the change away.
  await saveThroughMount(aws.client(), { Bucket: 'photos', Key: 'copy/letter', Body: 'the' });
  expect(await sync.engine.pullProfile('photos', 'asked')).toMatchObject({ downloaded: 1 });
  expect(sync.read()).toEqual({ letter: 'the' });
  const { LastModified } = await head('copy/letter');
  // The time must be that of the save through the mount, not the old one from 1970.
  expect(statSync(`${sync.folder}/letter`).mtime).toEqual(LastModified);
});

test('a computer that joins does not take its files for what was saved through a mount, also where that is encrypted', async () => {
  using sync = new TestFolderSync(aws.credentials);
  sync.write({ letter: 'teh' });
  expect(await sync.sync()).toEqual(inStep);
  const { Metadata } = await head('copy/letter');
  // The content and metadata stay as pushed, but with this encryption the ETag is no longer the
  // MD5 of the content.
  await put('copy/letter', 'teh', { Metadata, ServerSideEncryption: 'aws:kms' });
  await saveThroughMount(aws.client(), { Bucket: 'photos', Key: 'copy/letter', Body: 'the' });
  using other = new TestFolderSync(aws.credentials, undefined, { machineId: 'other' });
  other.write({ letter: 'teh' });
  // This computer has no notes of the file and holds the older text in the same size. Counting it
  // as skipped would hide that the object now says "the".
  expect(await other.engine.pullProfile('photos', 'asked')).toMatchObject({ skipped: 0, conflicts: 1 });
});
