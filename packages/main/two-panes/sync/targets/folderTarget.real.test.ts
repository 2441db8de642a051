/*
 * Runs syncs from a bucket to a folder on a real disk, and compares the files, their times and
 * their modes with what the objects call for. Each test fills both sides, reviews them and
 * executes the plan. Changes made after the review, or while an object is being fetched, must be
 * left as they are and reported by path. Further tests cover names that a disk cannot hold
 * together: a file and a folder of one name, and names that differ only in case.
 */
import { chmodSync, mkdirSync, mkdtempSync, renameSync, rmdirSync, statSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { startAwsForTests } from '../../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../../test/support/exfatDrive.ts';
import { temporaryFolder } from '../../../../../test/support/temporaryFolder.ts';
import { testBucket } from '../../../testing/testBucket.ts';
import { done, readOutcome, TestLocalSync } from '../testLocalSync.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { put, head, objects, fill, places } = testBucket(aws);
const written = new Date('2026-01-02T03:04:05.678Z');

it.each(places)('makes the folder like a bucket of %s', async (_, endpoint) => {
  using sync = new TestLocalSync(aws.credentials, endpoint);
  // The time noted in the metadata, and not that of the upload, is expected on the file.
  await put('changed', 'changed', { Metadata: { 'local-mtime': written.toISOString() } });
  // A folder has to become a file here, and a file a folder. So the old files must make way before
  // the new ones can take their places.
  await fill(
    sync,
    { 'to be file/1': '1', 'to be file/2/3': '3', 'to be folder': 'x', changed: 'before', same: 'same' },
    { 'to be file': 'file', 'to be folder/1': 'y', 'to be folder/2': 'z', same: 'same', 'a/b/c': '' },
  );
  // Folders whose files were deleted, and what a killed sync has left.
  mkdirSync(join(sync.folder, 'empty/folder'), { recursive: true });
  // The object needs the place of a folder that holds only another empty folder, which may be
  // cleared away without having been reviewed.
  await put('empty', 'file');
  sync.write('a/.mirelo-part-1', 'le');
  // What is left of a download of another revision is neither gone on with nor thrown away.
  sync.write('changed.mirelo-part', 'bef');
  // Only the user may read this file, and a replacement must not open it to others.
  chmodSync(join(sync.folder, 'changed'), 0o600);
  // The six copies are "changed", "to be file", the two in "to be folder", "a/b/c" and "empty".
  // The three deletions are the two files below "to be file" and the file "to be folder". The
  // leftover part is removed without being counted.
  expect(await sync.execute(await sync.review('bucket'))).toEqual({ ...done, copied: 6, deleted: 3 });

  expect(sync.files()).toEqual({ ...(await objects()), 'changed.mirelo-part': 'bef' });
  const { mode, mtime } = statSync(join(sync.folder, 'changed'));
  expect([mode & 0o777, mtime]).toEqual([0o600, written]);
  // No time was noted for this object, so the file gets the one that S3 gives it.
  expect(statSync(join(sync.folder, 'a/b/c')).mtime).toEqual((await head('a/b/c')).LastModified);
});

it('leaves alone what has changed in the folder since the review, and what is behind a link', async () => {
  using sync = new TestLocalSync(aws.credentials);
  const outside = mkdtempSync(join(tmpdir(), 'corvane-outside-'));
  await fill(
    sync,
    { edited: 'old', gone: 'old', 'linked/gone': 'old', 'linked/edited': 'old' },
    {
      edited: '1',
      appeared: '22',
      'linked/edited': '333',
      'linked/new': '4444',
      overwritten: '5',
      fine: '666666',
      'a file now/new': '7777777',
    },
  );
  const planId = await sync.review('bucket');
  // Just as long, and a moment later.
  sync.write('gone', 'new');
  // The reviewed object "a file now/new" needs a folder at this place. The user's file must not be
  // removed for it.
  sync.write('a file now', 'mine');
  // As long as the old content, so only the ETag shows that the object is another one.
  await put('overwritten', '6');
  // The files stay the same and can still be reached by their old paths. Size and time would pass,
  // so only the look for links can refuse them.
  renameSync(join(sync.folder, 'linked'), join(outside, 'linked'));
  symlinkSync(join(outside, 'linked'), join(sync.folder, 'linked'));
  // Both happen while the new content is on its way.
  aws.fault({ operation: 'GetObject', key: 'edited' }, { meanwhile: () => sync.write('edited', 'edited') });
  // The place was still empty when the fetch began. Only a second check, once the content has
  // arrived, keeps the user's file from being replaced.
  aws.fault({ operation: 'GetObject', key: 'appeared' }, { meanwhile: () => sync.write('appeared', 'mine') });

  const link = `${join(sync.folder, 'linked')} is a link, which no sync follows`;
  expect(readOutcome(await sync.execute(planId))).toMatchObject({
    copied: 1,
    deleted: 0,
    failures: {
      edited: 'Local file changed after review: edited',
      appeared: 'Local target appeared after review',
      gone: 'Local file changed after review: gone',
      overwritten: expect.stringContaining('overwritten changed in S3'),
      'linked/edited': link,
      'linked/new': link,
      'linked/gone': link,
      'a file now/new': `${join(sync.folder, 'a file now')} is in the way`,
    },
  });
  // Nothing is there for "overwritten", "linked/new" or "a file now/new", and no partly fetched
  // file is left. The old files behind the link are listed with their old content.
  expect(sync.files()).toEqual({
    ...{ edited: 'edited', appeared: 'mine', gone: 'new', fine: '666666' },
    ...{ 'linked/edited': 'old', 'linked/gone': 'old', 'a file now': 'mine' },
  });
});

it('brings what is in a folder, and not the object that has its name', async () => {
  using sync = new TestLocalSync(aws.credentials);
  // The object "a" is empty and shares its name with the folder that "a/b" and "a/c/d" need. Of
  // the three only these two can be brought.
  await fill(sync, {}, { a: '', 'a/b': 'b', 'a/c/d': 'd' });
  const both = 'The bucket also has a folder of this name, and no disk can hold both';
  expect(readOutcome(await sync.execute(await sync.review('bucket')))).toMatchObject({
    copied: 2,
    failures: { a: both },
  });
  expect(sync.files()).toEqual({ 'a/b': 'b', 'a/c/d': 'd' });
});

it.runIf(canMakeDrives)('names each file that a drive takes for another one, and replaces none', async () => {
  using sync = new TestLocalSync(aws.credentials);
  // The drive takes the place of this folder, at the same path.
  rmdirSync(sync.folder);
  using _drive = new ExfatDrive(temporaryFolder(), sync.folder);
  // So many that some would meet on their way.
  const pairs = Array.from({ length: 40 }, (_, number) => [`trip/${number}.jpg`, `Trip/${number}.JPG`]);
  // Each object holds its own name, so the content of a file tells which of a pair was written,
  // whatever name the disk shows.
  await fill(sync, {}, Object.fromEntries(pairs.flat().map((name) => [name, name])));
  const { copied, failures } = readOutcome(await sync.execute(await sync.review('bucket')));
  // Of 80 objects 40 are copied and 40 fail, one of each pair.
  expect([copied, Object.keys(failures).length]).toEqual([pairs.length, pairs.length]);
  const copies = new Set(Object.values(sync.files()));
  for (const [one = '', other = ''] of pairs) {
    // Either of the two may come first, so the test goes by the content on the disk. The other one
    // must have failed, with a message that names the one that was kept.
    const [kept, left] = copies.has(one) ? [one, other] : [other, one];
    expect([copies.has(kept), failures[left]]).toEqual([
      true,
      `This disk takes its name for that of ${kept}, and cannot hold both`,
    ]);
  }
});
