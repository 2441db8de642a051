/*
 * Checks what a push plans to upload, move, delete, forget or leave alone, with real files in
 * temporary folders. Most tests change files between calls of `folder.run()`, which sums up what
 * was done and leaves its knowledge for the next call. A second run that gives an empty object
 * shows that the first has settled everything. One test calls `planPush` directly, to change files
 * between scan and plan.
 */
import { appendFileSync, renameSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { canMakeExt4Drives, Ext4Drive } from '../../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestFolder } from '../scan/testFolder.ts';
import { planPush } from './planPush.ts';

afterEach(() => vi.useRealTimers());

test('sends what is new or has other content, and moves what has moved', async () => {
  const folder = new TestFolder(temporaryFolder());
  for (const name of ['b', 'c', 'kept']) folder.write(name, 'same');
  folder.write('text');
  expect(await folder.run()).toEqual({ uploads: ['b', 'c', 'kept', 'text'] });
  expect(await folder.run()).toEqual({});

  // Two files with the same content go and one with that content appears, so only `b` can have
  // moved and `c` is deleted. `kept` has that content too, but is still in its place.
  for (const name of ['b', 'c']) rmSync(join(folder.path, name));
  folder.write('moved/1', 'same');
  // The content is as before and only the time differs: the file is read, but not sent.
  folder.write('text', 'text', new Date(0));
  folder.write('new');
  // The name of the deleted file `c` now belongs to a folder.
  folder.write('c/file');
  expect(await folder.run()).toEqual({
    uploads: ['c/file', 'new'],
    renames: ['b -> moved/1'],
    deletions: ['c'],
    refreshed: ['text'],
  });
  expect(await folder.run()).toEqual({});
});

test('forgets what is gone where deletions stay here', async () => {
  const folder = new TestFolder(temporaryFolder(), { deleteRemoteOnLocalDelete: false });
  folder.write('old');
  folder.write('kept');
  await folder.run();
  // A move would take the old object away. With deletions kept from the bucket, the new name is
  // uploaded and the old one only forgotten.
  renameSync(join(folder.path, 'old'), join(folder.path, 'new'));
  expect(await folder.run()).toEqual({ uploads: ['new'], forgotten: ['old'] });
});

test('reads a file again that was changed just before it was read', async () => {
  const folder = new TestFolder(temporaryFolder());
  const changed = new Date(Date.now() - 3_600_000);
  const runAfter = (rest: number) => {
    // Only `Date` is faked, so timers and file access go on as usual. `changed` lies an hour back,
    // so the file's modification time, not its later `ctimeMs`, decides how long it has rested.
    vi.useFakeTimers({ toFake: ['Date'], now: changed.getTime() + rest });
    return folder.run();
  };
  folder.write('draft', 'one', changed);
  await runAfter(1999);
  // Size and time stay the same, so neither shows the change. It is found because the first
  // reading came after 1999 ms, less than the 2000 ms of rest required.
  folder.write('draft', 'two', changed);
  expect(await runAfter(1999)).toEqual({ uploads: ['draft'] });
  // The last reading was again too early, so the file is read once more. At 2000 ms it has rested
  // long enough, and the next run finds nothing to do.
  expect(await runAfter(2000)).toEqual({ refreshed: ['draft'] });
  expect(await runAfter(2000)).toEqual({});
});

test('plans nothing for a file that vanishes or cannot be read', async () => {
  const folder = new TestFolder(temporaryFolder());
  for (const name of ['locked', 'vanished']) folder.write(name);
  await folder.run();
  for (const name of ['locked', 'vanished']) folder.write(name, 'changed');
  folder.write('huge');
  // Sets the length to one byte over 5 TiB without writing that much content.
  truncateSync(join(folder.path, 'huge'), 5 * 1024 ** 4 + 1);
  // The scan still sees all three files; two are removed before the plan reads them. `vanished`
  // must then appear in none of the lists, not even as a deletion.
  const scan = await folder.scan();
  for (const name of ['locked', 'vanished']) rmSync(join(folder.path, name));
  // A folder cannot be read as a file, even by an administrator.
  folder.write('locked/file');
  const { signal } = new AbortController();
  expect(await planPush(scan, { profile: folder.profile, signal })).toMatchObject({
    uploads: [],
    deletions: [],
    locked: [
      { relPath: 'huge', reason: 'it is larger than 5 TiB' },
      { relPath: 'locked', reason: 'EISDIR' },
    ],
  });
});

test.runIf(canMakeExt4Drives)('replaces no whole object by a file that a full disk has cut off', async () => {
  const temporary = temporaryFolder();
  // `using` disposes of the drive when the test ends, also when an expectation fails.
  using drive = new Ext4Drive(temporary, 16);
  const folder = new TestFolder(temporary, { localPath: join(drive.path, 'files') });
  const text = 'some line\n'.repeat(1000);
  for (const name of ['emptied', 'shortened', 'other']) folder.write(name, text);
  await folder.run();
  const makeRoom = drive.fill();
  writeFileSync(join(folder.path, 'shortened'), '');
  const addPieces = () => {
    // Ends only by the error of the full disk, which leaves the file with part of its content.
    for (;;) appendFileSync(join(folder.path, 'shortened'), text.slice(0, 4096));
  };
  expect(addPieces).toThrow('ENOSPC');
  // Writing empties the file before the new content finds no room.
  expect(() => writeFileSync(join(folder.path, 'emptied'), text.repeat(2))).toThrow('ENOSPC');
  // To a file of which nothing is known any more, the bucket's object is somebody else's: the user decides.
  const locked = [{ relPath: 'shortened', reason: expect.stringContaining('its end is missing') }];
  expect(await folder.run()).toEqual({ uploads: ['emptied'], forgotten: ['emptied'], locked });
  makeRoom();
  expect(await folder.run()).toEqual({ uploads: ['emptied'], locked });
  // New content that is longer than the old ends the block: 20,000 bytes instead of 10,000.
  folder.write('shortened', text.repeat(2));
  expect(await folder.run()).toMatchObject({ uploads: ['shortened'] });
});
