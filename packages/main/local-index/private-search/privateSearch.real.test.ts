/*
 * Drives the private search through its request handlers, with objects in a test bucket and the
 * index on disk in a temporary folder. Each test begins with a new folder and a new search, while
 * the S3 side is started once for all of them. The tests put objects, plan and build an index,
 * then judge by searches, counts and replies what it holds. A second search started over the same
 * folder shows what survives on disk and what lived only in memory.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { DeleteObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestKeyring } from '../../testing/testStores.ts';
import { TestPrivateSearch } from './testPrivateSearch.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'papers' } });
let folder: string;
let search: TestPrivateSearch;

beforeEach(() => {
  folder = temporaryFolder();
  search = start();
});
afterEach(() => {
  // One test replaces Date, which must not reach into the next.
  vi.useRealTimers();
  search[Symbol.dispose]();
});

const start = (keyring = new TestKeyring()) => new TestPrivateSearch(folder, keyring, aws.credentials);

async function put(texts: Record<string, string | Uint8Array>, more: { ContentEncoding?: string } = {}) {
  const puts = Object.entries(texts).map(([Key, Body]) =>
    aws.client().send(new PutObjectCommand({ Bucket: 'papers', Key, Body, ...more })),
  );
  await Promise.all(puts);
}

test('finds the texts of a folder that have all words, and follows what has become of them', async () => {
  // Five names begin with notes/ once packed.csv is there too. The photo is skipped for its type,
  // which leaves four candidates; other.txt and the name with a leading slash lie outside the
  // prefix.
  await put({
    'notes/a.txt': 'The heron waits.',
    'notes/B.MD': 'A heron and a pike',
    'notes/old.log': 'heron',
    'notes/photo.jpg': 'heron',
    'other.txt': 'heron',
    '/notes/apart.txt': 'heron',
  });
  await put({ 'notes/packed.csv': gzipSync('pike;perch') }, { ContentEncoding: 'gzip' });
  const { plan, built } = await search.index('papers', 'notes/');
  expect(plan).toMatchObject({ objectCount: 4, pages: 1, skippedLarge: 0, skippedType: 1, complete: true });
  expect(built).toEqual({ success: true, partial: false, indexed: 4, failed: 0, failures: [] });
  expect(await search.find('Heron')).toEqual(['notes/B.MD', 'notes/a.txt', 'notes/old.log']);
  expect(await search.find('pike HERON')).toEqual(['notes/B.MD']);
  expect(await search.find('perch')).toEqual(['notes/packed.csv']);
  // Words are kept as hashes of the whole word, so the beginning of one finds nothing.
  expect(await search.find('her')).toEqual([]);
  expect(await search.api.privateSearchSearch({ query: 'a I' })).toEqual({ success: true, results: [] });

  await put({ 'notes/a.txt': 'The pike waits.' });
  await aws.client().send(new DeleteObjectCommand({ Bucket: 'papers', Key: 'notes/old.log' }));
  // The second build replaces the row of a.txt, which loses heron, and its prune drops old.log, as
  // the new plan no longer lists it.
  await search.index('papers', 'notes/');
  expect(await search.find('heron')).toEqual(['notes/B.MD']);
  // A leading slash belongs to the name.
  await search.index('papers', '/notes/');
  // B.MD stays, since a prune touches only keys that begin with the prefix of its own plan.
  expect(await search.find('heron')).toEqual(['/notes/apart.txt', 'notes/B.MD']);

  const bucket = 'papers';
  expect(await search.api.privateSearchStats({ bucket })).toMatchObject({ objectCount: 4 });
  const unconfirmed = await search.api.privateSearchClear({ bucket, confirm: 'true' as never });
  expect(unconfirmed).toEqual({ success: false, error: 'Explicit confirmation is required' });
  expect(await search.api.privateSearchClear({ bucket, confirm: true })).toEqual({
    success: true,
    removed: 4,
  });
  expect(await search.api.privateSearchStats({})).toEqual({ success: true, objectCount: 0, sourceBytes: 0 });
});

test('names what could not be indexed, which keeps its earlier words', async () => {
  // The padded numbers make the order of the names that of the numbers, so 07.txt is the eighth
  // object to be read.
  const names = Array.from({ length: 25 }, (_, index) => `${String(index).padStart(2, '0')}.txt`);
  await put(Object.fromEntries(names.map((name) => [name, 'heron'])));
  await search.index('papers');
  const { id: planId } = await search.plan('papers');
  // Changes the object between plan and build. The build asks for the ETag that was planned, so
  // this one read fails and the other 24 go on.
  await put({ '07.txt': 'pike' });
  expect(await search.api.privateSearchBuild({ planId, confirm: true })).toEqual({
    success: false,
    partial: true,
    indexed: 24,
    failed: 1,
    failures: [{ key: '07.txt', error: expect.stringMatching(/^PreconditionFailed: /) }],
    error: '1 object(s) could not be indexed',
  });
  // The first build has told of its progress twice, at 10 and 20 objects, and these are cut off.
  // The failure at the eighth object is already counted at 10, hence 9 indexed; 25 is no multiple
  // of ten and is not told.
  expect(search.progress.slice(2)).toEqual([
    { done: 10, total: 25, indexed: 9, failed: 1 },
    { done: 20, total: 25, indexed: 19, failed: 1 },
  ]);
  // 07.txt is still found by its old word: a failed read writes nothing, and the prune is given
  // the keys of failed objects as well.
  expect(await search.find('heron')).toHaveLength(25);
});

test('a plan serves once, for a quarter of an hour, and only for who has made it', async () => {
  const build = (planId: string, confirm = true) => search.api.privateSearchBuild({ planId, confirm });
  const { id: planId } = await search.plan('papers');
  expect(await build(planId, false)).toMatchObject({ error: 'Explicit confirmation is required' });
  // Neither the missing confirmation nor the wrong account uses the plan up, which is why it still
  // serves below when the first account is back.
  search.accountName = 'other';
  expect(await build(planId)).toMatchObject({
    error: 'The active account changed after this plan was created',
  });
  search.accountName = 'work';
  expect(await build(planId)).toMatchObject({ success: true });
  const expired = { success: false, error: 'Index plan expired; create a new plan' };
  expect(await build(planId)).toEqual(expired);
  const { id: late } = await search.plan('papers');
  // One millisecond past the lifetime, as a plan of exactly that age would still be taken. Only
  // Date is replaced, so real timers go on running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 15 * 60_000 + 1 });
  expect(await build(late)).toEqual(expired);
});

test('keeps no word, and shows each account only its own, also once its keys were renewed', async () => {
  await put({ 'a.txt': 'The cormorant dives.' });
  await search.index('papers');
  // New credentials for the same account leave its scope as it was, and the earlier rows are found
  // again.
  search.renew({ ...aws.credentials, secretAccessKey: 'renewed' });
  expect(await search.find('cormorant')).toEqual(['a.txt']);
  search.accountName = 'other';
  expect(await search.find('cormorant')).toEqual([]);
  expect(await search.api.privateSearchStats({})).toMatchObject({ objectCount: 0 });
  expect(await search.api.privateSearchClear({ confirm: true })).toMatchObject({ removed: 0 });

  // Reads every file in the folder, because in WAL mode fresh rows may stand beside the database
  // file. As latin1 each byte becomes one character, so plain text can be matched within binary
  // data.
  const files = readdirSync(folder).map((name) => readFileSync(join(folder, name), 'latin1'));
  // Shows that rows of the index are really among what was read; without this the next check would
  // also pass on empty files.
  expect(files.join('\n')).toContain('a.txt');
  expect(files.join('\n')).not.toMatch(/cormorant/i);
});

test('says that texts must be indexed anew when the key for their words has gone', async () => {
  await put({ 'a.txt': 'heron', 'b.txt': 'pike' });
  const locked = new TestKeyring();
  // With the keychain closed the search key cannot be saved and lasts only as long as this search
  // does.
  locked.isOpen = false;
  search = start(locked);
  await search.index('papers');
  expect(await search.find('heron')).toEqual(['a.txt']);
  const keyring = new TestKeyring();
  // Finds no saved key in the folder and makes another, so both rows carry the name of a key that
  // is gone: they are counted, but not searched.
  search = start(keyring);
  expect(await search.api.privateSearchSearch({ query: 'heron' })).toMatchObject({
    results: [],
    unsearchable: 2,
  });
  await search.index('papers');
  expect(await search.api.privateSearchSearch({ query: 'heron' })).toMatchObject({
    results: [{ key: 'a.txt' }],
    unsearchable: 0,
  });

  // This one is on disk, and waits for the keychain that it was made with.
  keyring.isOpen = false;
  search = start(keyring);
  await expect(search.find('heron')).rejects.toThrow('unlock it before using private content search');
  // The same search recovers without a restart, since the key is asked for at each query and a
  // failed attempt is not kept.
  keyring.open();
  expect(await search.find('heron')).toEqual(['a.txt']);
  // The keychain is open but cannot decrypt the saved key, which gives the other of the two
  // errors. Nothing is overwritten, so the right key below makes the index searchable again.
  keyring.key = 'another';
  search = start(keyring);
  await expect(search.find('heron')).rejects.toThrow('the OS keychain no longer has');
  keyring.key = 'key';
  search = start(keyring);
  expect(await search.find('heron')).toEqual(['a.txt']);
});

test('ends with the sign-in, and leaves what was indexed until then', async () => {
  await put({ 'a.txt': 'heron', 'b.txt': 'heron' });
  const { id: planId } = await search.plan('papers');
  const held = Promise.withResolvers<void>();
  // Holds back the answer for b.txt, so that the build is surely still running when the account
  // signs out.
  aws.fault({ key: 'b.txt' }, { delay: held.promise });
  const built = search.api.privateSearchBuild({ planId, confirm: true });
  await expect.poll(() => search.find('heron')).toEqual(['a.txt']);
  expect(search.work.describeWork()[0]).toMatchObject({ phrase: 'indexings of text files' });
  await search.logOut();
  // The build ends although b.txt was never answered: waiting for the read stops with the signal,
  // and the stop is not counted as a failed object.
  expect(await built).toMatchObject({ success: false, error: 'Stopped because you signed out.' });
  held.resolve();
});
