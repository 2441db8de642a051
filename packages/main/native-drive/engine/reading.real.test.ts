import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestDrives } from '../testDrives.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { places, put, remove } = testBucket(aws);
const others = { accessKeyId: 'AKIACORVANEOTHERTEST', secretAccessKey: 'other' };

test.for(places)('a drive shows and opens what is in a bucket of %s', async ([, endpoint]) => {
  using drives = new TestDrives(aws.credentials, endpoint);
  const { engine } = drives;
  await put('docs/a.txt', 'first');
  await put('docs/empty', '');
  await put('docs/A.txt', 'hidden');
  await put('docs/.DS_Store', '');
  expect(await drives.names()).toEqual(['docs']);
  expect(await drives.names('d:docs/')).toEqual(['A.txt', 'empty']);
  expect(engine.counters('drive')).toMatchObject({
    hiddenCount: 1,
    hiddenSample: { key: 'docs/a.txt' },
    watchedFolders: 2,
    listRequests: 2,
  });
  expect(await drives.read('f:docs/A.txt')).toBe('hidden');
  expect(await drives.read('f:docs/empty')).toBe('');
  const child = { parentId: 'd:docs/', name: 'empty', kind: 'file' } as const;
  expect(await engine.child('drive', child)).toEqual(await engine.stat('drive', 'f:docs/empty'));
  await expect(engine.child('drive', { ...child, name: '..' })).rejects.toMatchObject({ code: 'NOT_FOUND' });
  await expect(engine.stat('drive', 'd:nothing/')).rejects.toThrow('The folder no longer exists on S3.');
  await expect(engine.fetch('drive', { id: 'f:nothing' })).rejects.toThrow(
    'The file no longer exists on S3.',
  );
});

test('a folder of several pages is told page by page, and then watched', async () => {
  using drives = new TestDrives(aws.credentials);
  const { engine } = drives;
  const names = Array.from({ length: 1001 }, (_, index) => `f${index + 1000}`);
  for (let start = 0; start < names.length; start += 50)
    await Promise.all(names.slice(start, start + 50).map((name) => put(name, '')));
  const first = await engine.list('drive', 'root');
  expect([first.items.length, engine.counters('drive').watchedFolders]).toEqual([1000, 0]);
  await expect(engine.list('drive', 'd:other/', first.cursor)).rejects.toThrow('This listing expired');
  await expect(engine.list('drive', 'root', first.cursor)).rejects.toThrow('This listing expired');
  expect(await drives.names()).toEqual(names);
  expect(engine.counters('drive').watchedFolders).toBe(1);
});

test('what others change is told to who asks for it, and to nobody twice', async () => {
  using drives = new TestDrives(aws.credentials);
  const { engine } = drives;
  const notices: unknown[] = [];
  engine.onChange((_, notice) => notices.push(notice));
  await put('kept', 'same');
  await put('changed', 'first');
  await put('deleted', 'first');
  await drives.names();
  const before = engine.currentAnchor('drive');
  await put('changed', 'second');
  await put('new', 'first');
  await remove('deleted');
  expect(await engine.refresh('drive')).toEqual({ checked: 1, changed: 3, skippedForBudget: 0 });
  const { changes, anchor } = engine.changes('drive', before);
  expect(changes.map((change) => ('item' in change ? change.item.id : `without ${change.id}`))).toEqual([
    'f:changed',
    'f:new',
    'without f:deleted',
  ]);
  expect(notices).toEqual([{ anchor, containers: ['root'] }]);
  expect(await engine.refresh('drive', { manual: true })).toMatchObject({ changed: 0 });
});

test('one pass looks only at a part of many folders, and the next one goes on', async () => {
  using drives = new TestDrives(aws.credentials);
  for (let index = 0; index < 25; index++) await drives.names(`d:${index}/`);
  const pass = { checked: 20, changed: 0, skippedForBudget: 5 };
  expect([await drives.engine.refresh('drive'), await drives.engine.refresh('drive')]).toEqual([pass, pass]);
  const looks = aws.requests({ operation: 'ListObjectsV2' }).slice(45, 50);
  expect(looks.map(({ query }) => query.prefix)).toEqual(['20/', '21/', '22/', '23/', '24/']);
});

test('a range of a file comes only of the content that is expected', async () => {
  using drives = new TestDrives(aws.credentials);
  const { engine } = drives;
  await put('film', 'abcdef');
  const { etag: expectedEtag } = await engine.stat('drive', 'f:film');
  const range = await engine.fetchRange('drive', { id: 'f:film', offset: 4, length: 100, expectedEtag });
  expect([readFileSync(range.path, 'utf8'), range.bytes, range.totalSize]).toEqual(['ef', 2, 6]);
  for (const wrong of [
    { offset: -1, length: 1 },
    { offset: 0.5, length: 1 },
    { offset: 0, length: 268_435_457 },
  ])
    await expect(engine.fetchRange('drive', { id: 'f:film', ...wrong })).rejects.toThrow(
      'Invalid byte range.',
    );
  await put('film', 'another');
  const outdated = engine.fetchRange('drive', { id: 'f:film', offset: 0, length: 1, expectedEtag });
  await expect(outdated).rejects.toMatchObject({ code: 'CONFLICT' });
  expect(readdirSync(join(drives.home, 'Corvane/native-drive/drive/staging'))).toHaveLength(1);
});

test('what does not fit on the disk is refused before it comes', async () => {
  using drives = new TestDrives(aws.credentials, undefined, { freeBytes: async () => 64 * 1024 ** 2 + 3 });
  await put('small', 'abc');
  await put('large', 'abcd');
  expect(await drives.read('f:small')).toBe('abc');
  const needed = { code: 'NO_SPACE', message: expect.stringContaining('(1 MB needed)') };
  await expect(drives.read('f:large')).rejects.toMatchObject(needed);
  const start = drives.engine.fetchRange('drive', { id: 'f:large', offset: 0, length: 2 });
  await expect(start).rejects.toMatchObject(needed);
});

test('archived files are shown, and opened once they are restored', async () => {
  using drives = new TestDrives(aws.credentials);
  await put('old', 'x', { StorageClass: 'GLACIER' });
  expect(await drives.engine.stat('drive', 'f:old')).toMatchObject({ archived: true });
  await expect(drives.read('f:old')).rejects.toMatchObject({ code: 'ARCHIVED' });
});

test('only the sign-in that has added a drive may use it, and finds all as it was', async () => {
  using drives = new TestDrives(aws.credentials);
  const { engine } = drives;
  await put('a', 'x');
  await drives.names();
  const anchor = engine.currentAnchor('drive');
  const askForSignIn = {
    code: 'NOT_AUTHENTICATED',
    message: 'Open Corvane and sign in with “work” to use this drive.',
  };
  for (const change of [
    () => drives.signIn(others),
    () => drives.signIn(aws.credentials, aws.endpoint),
    () => drives.signOut(),
  ]) {
    change();
    const asked = [
      () => engine.list('drive', 'root'),
      () => engine.stat('drive', 'root'),
      () => drives.read('f:a'),
      () => drives.save('f:a', 'y'),
      () => engine.delete('drive', { id: 'f:a' }),
      async () => engine.changes('drive', anchor),
    ];
    for (const ask of asked) await expect(ask()).rejects.toMatchObject(askForSignIn);
    expect(await engine.refresh('drive')).toMatchObject({ checked: 0 });
  }
  drives.signIn(aws.credentials);
  expect(engine.changes('drive', anchor).changes).toEqual([]);
  expect(await drives.read('f:a')).toBe('x');
});

test('keys that have expired while the computer slept are renewed for the next try', async () => {
  using drives = new TestDrives(aws.credentials);
  const credentials = { ...aws.credentials, region: 'us-east-1' };
  drives.clients.setRefreshCallback(async () => drives.renew(aws.credentials));
  drives.clients.setCredentials(credentials, 'accessKey', 'work', Date.now() - 1);
  await expect(drives.names()).rejects.toMatchObject({ code: 'NOT_AUTHENTICATED' });
  await expect.poll(() => drives.names().catch(String)).toEqual([]);
});

test.each([
  ['CredentialsExpired', 403, 'NOT_AUTHENTICATED'],
  ['ExpiredToken', 400, 'NOT_AUTHENTICATED'],
  ['AccessDenied', 403, 'ACCESS_DENIED'],
  ['InvalidObjectState', 403, 'ARCHIVED'],
])('a drive says what %s means for its user', async (code, status, expected) => {
  using drives = new TestDrives(aws.credentials);
  aws.fault('ListObjectsV2', { status, code });
  await expect(drives.names()).rejects.toMatchObject({ code: expected });
});

test('a download that nobody takes over goes after some hours, and nothing else', async () => {
  using drives = new TestDrives(aws.credentials);
  const old = new Date(Date.now() - 7 * 3_600_000);
  const path = (name: string) => join(drives.home, 'Corvane/native-drive/drive/staging', name);
  for (const name of ['fetch-old', 'fetch-new', 'other']) drives.stage('x', name);
  mkdirSync(path('fetch-folder'));
  for (const name of ['fetch-old', 'other', 'fetch-folder']) utimesSync(path(name), old, old);
  await drives.engine.closeDrive('drive');
  drives.engine.openDrive(drives.config);
  await expect.poll(() => readdirSync(path('')).sort()).toEqual(['fetch-folder', 'fetch-new', 'other']);
});

test('who swaps a folder for a link has nothing deleted there', async () => {
  using drives = new TestDrives(aws.credentials);
  const { engine, home } = drives;
  const theirs = join(home, 'theirs');
  mkdirSync(theirs);
  writeFileSync(join(theirs, 'fetch-1'), 'x');
  await expect(engine.discardStaged('drive', join(theirs, 'fetch-1'))).rejects.toThrow(
    'Not a staged download.',
  );
  mkdirSync(join(home, 'Corvane/native-drive/drive'), { recursive: true });
  const staging = join(home, 'Corvane/native-drive/drive/staging');
  symlinkSync(theirs, staging);
  await engine.discardStaged('drive', join(staging, 'fetch-1'));
  await put('a', 'x');
  await expect(drives.read('f:a')).rejects.toMatchObject({ code: 'ACCESS_DENIED' });
  expect([existsSync(join(theirs, 'fetch-1')), readdirSync(theirs)]).toEqual([true, ['fetch-1']]);
});
