import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { testBucket } from '../../packages/main/testing/testBucket.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { processesWith } from '../support/processesWith.ts';
import { FinderDrives, inFolder, ShownDrives } from './shownDrives.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, put } = testBucket(aws);

test('files and folders of a drive are used like all others, also many at a time', async () => {
  await using drives = new ShownDrives(aws.credentials);
  await put('docs/a.txt', 'first');
  await put('docs/a\u0001b', 'unseen');
  const { id, folder } = await drives.show();
  expect(await inFolder(folder, 'ls docs; cat docs/a.txt')).toBe('a.txt\nfirst');
  await inFolder(
    folder,
    `mkdir new; for i in $(seq 50); do echo $i > new/$i; done
     echo more >> docs/a.txt; mv docs/a.txt 'docs/b ü.txt'
     cp -r new copy; rm new/*; rmdir new; mv copy kept; rm kept/?`,
  );
  const found = await objects();
  const numbers = Array.from({ length: 41 }, (_, index) => [`kept/${index + 10}`, `${index + 10}\n`]);
  expect(found).toEqual({
    'docs/a\u0001b': 'unseen',
    'docs/b ü.txt': 'firstmore\n',
    'kept/': '',
    ...Object.fromEntries(numbers),
  });
  expect(drives.engine.counters(id)).toMatchObject({ hiddenCount: 1, issues: [] });
}, 120_000);

test('editors and file managers find what they are used to', async () => {
  await using drives = new ShownDrives(aws.credentials);
  await put('list.md', 'first\n', { ContentType: 'text/x-notes' });
  const { folder } = await drives.show();
  // With its swap file, and a new file that takes the place of the old one.
  await inFolder(folder, "vim -es -u NONE -c 'set backupcopy=no' -c '1s/first/second/' -c wq list.md");
  // A file that is deleted while it is open stays under another name until it is closed, which takes a moment.
  await expect.poll(objects).toEqual({ 'list.md': 'second\n' });
  // Many programs save a new file first, and then put it in the place of the old one.
  await inFolder(folder, 'echo third > list.md.new; mv list.md.new list.md');
  await inFolder(folder, 'sed -i s/third/fourth/ list.md; echo lock > .~lock.list.md#; touch empty');
  await expect.poll(objects).toEqual({ empty: '', 'list.md': 'fourth\n' });
  expect(await inFolder(folder, 'cat .~lock.list.md#')).toBe('lock\n');
}, 120_000);

test('what others do is seen in the folder, and what both have saved is there twice', async () => {
  await using drives = new ShownDrives(aws.credentials);
  await put('list.md', 'first');
  const { folder } = await drives.show();
  expect(await inFolder(folder, 'ls')).toBe('list.md\n');
  await put('new.md', 'theirs');
  await expect.poll(() => inFolder(folder, 'ls')).toBe('list.md\nnew.md\n');

  // A program has the file open while somebody else saves it.
  const go = join(drives.home, 'go');
  const writing = inFolder(
    folder,
    `exec 3<>list.md; while [ ! -e ${go} ]; do sleep 0.1; done; printf mine! >&3`,
  );
  await expect.poll(() => aws.requests({ operation: 'GetObject', key: 'list.md' })).toHaveLength(1);
  await put('list.md', 'theirs');
  writeFileSync(go, '');
  await writing;
  const copy = expect.stringMatching(/^list \(conflict .*\)\.md$/);
  const found = await objects();
  expect(Object.entries(found)).toEqual([
    [copy, 'mine!'],
    ['list.md', 'theirs'],
    ['new.md', 'theirs'],
  ]);
  await expect.poll(() => inFolder(folder, 'cat *')).toBe('mine!theirstheirs');
}, 120_000);

test('a drive comes back after its helper was killed, shows what has changed, and saves what was left', async () => {
  await using drives = new ShownDrives(aws.credentials);
  await put('a.txt', 'first');
  const { id, folder } = await drives.show();
  expect(await inFolder(folder, 'ls')).toBe('a.txt\n');
  const endFault = aws.fault(
    { operation: 'PutObject', key: 'late.txt' },
    { status: 403, code: 'AccessDenied' },
  );
  await expect(inFolder(folder, 'echo late | dd status=none of=late.txt')).rejects.toThrow(
    'Permission denied',
  );
  for (const { pid } of processesWith(`--root\0${folder}\0`)) process.kill(pid, 'SIGKILL');
  await put('b.txt', 'theirs');
  await drives.untilShown(id);
  await expect.poll(() => inFolder(folder, 'ls')).toBe('a.txt\nb.txt\nlate.txt\n');
  endFault();
  await expect.poll(objects).toEqual({ 'a.txt': 'first', 'b.txt': 'theirs', 'late.txt': 'late\n' });
}, 120_000);

test('another sign-in is asked for, and the own one finds all as it was', async () => {
  await using drives = new ShownDrives(aws.credentials);
  await put('a.txt', 'first');
  const { folder } = await drives.show();
  await inFolder(folder, 'ls');
  drives.signIn({ accessKeyId: 'AKIACORVANEOTHERTEST', secretAccessKey: 'other' });
  await expect(inFolder(folder, 'cat a.txt')).rejects.toThrow('Permission denied');
  await expect(inFolder(folder, 'echo mine | dd status=none of=mine.txt')).rejects.toThrow(
    'Permission denied',
  );
  drives.signIn(aws.credentials);
  expect(await inFolder(folder, 'cat a.txt')).toBe('first');
  await expect.poll(objects).toEqual({ 'a.txt': 'first', 'mine.txt': 'mine\n' });
}, 120_000);

test("Finder's drives meet the program at its socket, and keep what is not on S3 when they go", async () => {
  await using drives = new FinderDrives(aws.credentials);
  await put('docs/a.txt', 'first');
  const { id, folder } = await drives.show();
  expect(await inFolder(folder, 'cat docs/a.txt')).toBe('first');
  await inFolder(folder, 'mv docs texts; echo more >> texts/a.txt; cp texts/a.txt b.txt; rm texts/a.txt');
  expect(await objects()).toEqual({ 'b.txt': 'firstmore\n' });
  aws.fault({ operation: 'PutObject', key: 'late.txt' }, { status: 403, code: 'AccessDenied' });
  await expect(inFolder(folder, 'echo late | dd status=none of=late.txt')).rejects.toThrow(
    'Permission denied',
  );
  const removal = await drives.manager.remove({ driveId: id });
  expect(removal).toEqual({ removed: true, preservedAt: join(drives.home, 'kept') });
  expect(readFileSync(join(drives.home, 'kept/late.txt'), 'utf8')).toBe('late\n');
}, 120_000);
