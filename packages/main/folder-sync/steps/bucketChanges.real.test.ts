/*
 * Tries the steps that change a bucket (making folder markers, removing, renaming, and a refused
 * upload) against the server that startAwsForTests provides. A TestRun pairs a local folder with
 * the prefix "copy/"; its helpers set up the local side and call one step. Tests put objects in
 * place and often arm a fault, which refuses a request, loses its answer or changes something
 * while it is under way. Then they compare the step's answer and what the bucket holds, since a
 * wrong step would lose somebody's data.
 */
import { createHash } from 'node:crypto';
import { mkdirSync, renameSync, rmSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import {
  DeleteObjectCommand,
  GetObjectAclCommand,
  GetObjectTaggingCommand,
  ListMultipartUploadsCommand,
  ListObjectVersionsCommand,
  PutBucketVersioningCommand,
} from '@aws-sdk/client-s3';
import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeDrives, ExfatDrive } from '../../../../test/support/exfatDrive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { LocalPathPresence } from '../scan/localPathPresence.ts';
import { FOLDER_MARKER_MD5, type HashCacheEntry } from '../store/hashCacheEntry.ts';
import { createFolderMarker, createPrefixMarker } from './folderMarkers.ts';
import { removeRemotely } from './removeRemotely.ts';
import { renameRemotely } from './renameRemotely.ts';
import { TestUploads } from './testUploads.ts';

/**
 * S3 accepts ACLs such as public-read only where the bucket does not enforce its owner's
 * ownership, and the test of moved details sets one.
 */
const aws = await startAwsForTests({ bucket: { Bucket: 'photos', ObjectOwnership: 'ObjectWriter' } });
const { places, put, head, objects } = testBucket(aws);
const md5Of = (text: string) => createHash('md5').update(text).digest('hex');
const mebibyte = 1024 ** 2;

/** Syncs a folder with "copy" in the bucket, one step at a time. */
class TestRun extends TestUploads {
  /** Stops a step, and not the run. */
  readonly stopStep = new AbortController();
  readonly control = { signal: this.stopStep.signal, onProgress() {} };
  /**
   * Field initialisers run after super() has returned, so the folder is known here.
   */
  readonly run = this.scope({ folder: new LocalPathPresence(this.folder, () => [], 0) });

  constructor(endpoint?: string) {
    super(aws.credentials, endpoint);
    // Keeps the folder from being empty. A removal is refused when the whole folder is empty, as
    // that looks like a drive that is gone.
    this.write({ stays: '' });
    onTestFinished(() => this[Symbol.dispose]());
  }

  /** Deletes the object of a file that is gone and had this content. */
  remove(relPath: string, content: string | HashCacheEntry = 'text') {
    // A text stands for the file's last synced content; a folder marker brings its own entry.
    const cached = typeof content === 'string' ? entryOf(content) : content;
    return removeRemotely(this.run, { relPath, cached }, this.control);
  }

  /** Moves the object of a file that had this content and is at another place now. */
  rename(from: string, to: string, content = 'text', limits?: Limits) {
    // Only the new place is written. The old one stays absent, as after a real move, unless a test
    // puts a file there.
    this.write({ [to]: content });
    const rename = { from: { relPath: from, cached: entryOf(content) }, to: this.plan(to) };
    return renameRemotely(this.run, rename, this.control, limits);
  }
}
/**
 * The length counts characters, so it equals the size in bytes only for ASCII contents: "text"
 * gives 4 either way.
 */
const entryOf = (content: string) => ({ size: content.length, mtimeMs: 1, md5: md5Of(content) });
type Limits = Parameters<typeof renameRemotely>[3];

const marker: HashCacheEntry = { size: 0, mtimeMs: 0, md5: FOLDER_MARKER_MD5 };
/**
 * Versioning is switched on and then suspended, with the given work done in between. What that
 * work writes gets version ids of its own, while objects from before keep the null version, which
 * a write or deletion under suspension replaces for good.
 */
const suspend = async (before?: () => Promise<unknown>) => {
  for (const Status of ['Enabled', 'Suspended'] as const) {
    const VersioningConfiguration = { Status };
    await aws.client().send(new PutBucketVersioningCommand({ Bucket: 'photos', VersioningConfiguration }));
    if (Status === 'Enabled') await before?.();
  }
};

describe.each(places)('at %s', (_, endpoint) => {
  let run: TestRun;
  beforeEach(() => {
    run = new TestRun(endpoint);
  });

  test('folders are made visible once, and nothing is replaced', async () => {
    await put('copy/theirs/', 'precious');
    // The first round writes the marker; the second finds it and must report isWritten false.
    for (const isWritten of [true, false]) {
      await createPrefixMarker(run.run);
      const made = await createFolderMarker(run.run, 'a b/', run.control);
      expect(made).toEqual({ kind: 'synced', eTag: undefined, isWritten });
    }
    // This object has the marker's key but holds content, so it must be left as it is.
    await createFolderMarker(run.run, 'theirs/', run.control);
    expect(await objects()).toEqual({ 'copy/': '', 'copy/a b/': '', 'copy/theirs/': 'precious' });
    expect((await head('copy/a b/')).Metadata).toEqual({ 'mirelo-folder-marker': 'true' });
    aws.fault('PutObject', { status: 403, code: 'AccessDenied' });
    await createPrefixMarker({ ...run.run, profile: { ...run.run.profile, s3Prefix: 'closed' } });
  });

  test('a marker goes with its folder, but not when that has files, nor that of somebody else', async () => {
    run.write({ 'filled/a': '' });
    for (const folder of ['gone/', 'filled/']) await createFolderMarker(run.run, folder, run.control);
    // Empty and named like a marker, but not made by createFolderMarker, so it has to stay.
    await put('copy/theirs/', '');
    expect(await run.remove('gone/', marker)).toEqual({ kind: 'removed' });
    expect(await run.remove('filled/', marker)).toEqual({ kind: 'forgotten' });
    expect(await run.remove('theirs/', marker)).toEqual({ kind: 'forgotten' });
    expect(Object.keys(await objects())).toEqual(['copy/filled/', 'copy/theirs/']);
  });

  test('what was deleted here goes there, also when the answer is lost', async () => {
    await put('copy/a+%2F', 'text');
    // The deletion is carried out but its answer is lost. Trying again then meets an object that
    // is already gone, which must count as removed, just as in the second call below.
    aws.fault('DeleteObject', { cutReplyAfter: 0, times: 1 });
    expect(await run.remove('a+%2F')).toEqual({ kind: 'removed' });
    expect(await run.remove('a+%2F')).toEqual({ kind: 'removed' });
    expect(await objects()).toEqual({});
  });

  test('what somebody else has written stays', async () => {
    // The note claims the MD5 of "text", which is also what was last synced, but the bytes are
    // "newer". Agreement with the note alone must not permit the deletion.
    const { ETag } = await put('copy/a', 'newer', {
      Metadata: { 'content-md5': md5Of('text'), 'device-id': 'laptop' },
    });
    const conflict = {
      ...{ profileId: 'photos', relPath: 'a', localMd5: '', remoteMd5: md5Of('text') },
      ...{ remoteDeviceId: 'laptop', remoteEtag: ETag, kind: 'multi-device' },
      ...{ remoteLastModified: expect.any(Number), detectedAt: expect.any(Number) },
    };
    expect(await run.remove('a')).toEqual({ kind: 'conflict', conflict });
    await put('copy/a', 'newer');
    // The object is replaced just as the deletion is sent, after any look at it. The deletion must
    // not hit the new one, and the conflict has to carry the ETag of "newest".
    aws.fault('DeleteObject', { times: 1, meanwhile: () => put('copy/a', 'newest') });
    expect(await run.remove('a', 'newer')).toMatchObject({
      kind: 'conflict',
      conflict: { remoteEtag: `"${md5Of('newest')}"` },
    });
    expect(await objects()).toEqual({ 'copy/a': 'newest' });
  });

  test('a file that comes back keeps its object, and so does every file of a drive that is gone', async () => {
    await put('copy/a', 'text');
    // The file returns while the object is being looked up, so whether it is absent must be
    // checked after that answer as well.
    aws.fault('HeadObject', { times: 1, meanwhile: async () => void run.write({ a: 'text' }) });
    expect(await run.remove('a')).toEqual({ kind: 'kept' });
    rmSync(join(run.folder, 'a'));
    // The first request is held up until there is a network again.
    aws.fault('DeleteObject', {
      status: 503,
      times: 1,
      meanwhile: async () => void run.write({ a: 'text' }),
    });
    expect(await run.remove('a')).toEqual({ kind: 'kept' });
    // First the folder itself is missing, then an empty one stands in its place, like a mount
    // point without its drive. Neither may be read as the user having deleted the files.
    renameSync(run.folder, `${run.folder} elsewhere`);
    await expect(run.remove('a')).rejects.toThrow('Could not check local file (ROOT_MISSING)');
    mkdirSync(run.folder);
    await expect(run.remove('a')).rejects.toThrow('remote delete skipped');
    expect(await objects()).toEqual({ 'copy/a': 'text' });
  });

  test('a file that has moved takes along all that its object has', async () => {
    const details = { CacheControl: 'no-cache', StorageClass: 'STANDARD_IA' } as const;
    const Metadata = { by: 'Ada', 'device-id': 'laptop', 'content-md5': md5Of('text') };
    const rights = { Tagging: 'a=1', ACL: 'public-read' } as const;
    // The type is set for .txt; after the move it must be text/html, following the new name. The
    // other details, the tags and the foreign "by" note carry over, while device-id becomes this
    // computer's.
    await put('copy/a/b c.txt', 'text', { ...details, ...rights, Metadata, ContentType: 'text/plain' });
    // The copy is made but its answer is lost, so the step has to accept an object that already
    // stands at the new key.
    aws.fault('CopyObject', { cutReplyAfter: 0, times: 1 });
    const renamed = await run.rename('a/b c.txt', 'd/é #?+.html');
    expect(renamed).toEqual({ kind: 'synced', eTag: `"${md5Of('text')}"`, isWritten: true });
    const Key = 'copy/d/é #?+.html';
    expect(await objects()).toEqual({ [Key]: 'text' });
    expect(await head(Key)).toMatchObject({
      ...{ ...details, ContentType: 'text/html' },
      Metadata: {
        ...{ by: 'Ada', 'device-id': 'this-computer', 'profile-id': 'photos', 'content-md5': md5Of('text') },
        'local-mtime': expect.any(String),
        'mirelo-rename-source': expect.stringMatching(/^[0-9a-f]{64}$/),
      },
    });
    const object = { Bucket: 'photos', Key };
    const { TagSet } = await aws.client().send(new GetObjectTaggingCommand(object));
    const { Grants = [] } = await aws.client().send(new GetObjectAclCommand(object));
    expect(TagSet).toEqual([{ Key: 'a', Value: '1' }]);
    // CopyObject does not carry an ACL over, so public access shows that the step has set it anew.
    expect(Grants.some(({ Grantee }) => Grantee?.URI?.endsWith('AllUsers'))).toBe(true);
  });

  test('a copy that a killed run has left is gone on with', async () => {
    await put('copy/a', 'text');
    // The copy succeeds and the deletion of the old object is refused, which leaves the same state
    // as a run killed between the two.
    aws.fault('DeleteObject', { status: 403, code: 'AccessDenied', times: 1 });
    await expect(run.rename('a', 'b')).rejects.toThrow();
    expect(await objects()).toEqual({ 'copy/a': 'text', 'copy/b': 'text' });
    // Here "b" already exists, yet it is the copy from before and not a stranger's object, so only
    // the old one remains to be deleted.
    expect(await run.rename('a', 'b')).toMatchObject({ kind: 'synced' });
    expect(await objects()).toEqual({ 'copy/b': 'text' });
  });

  test('a rename neither replaces nor deletes what others have written, nor what is still needed', async () => {
    const there = { 'copy/a': 'newer', 'copy/b': 'text', 'copy/taken': 'precious' };
    for (const [key, content] of Object.entries(there)) await put(key, content);
    // The object holds "newer" while the entry says "text", so moving it would carry off somebody
    // else's change.
    await expect(run.rename('a', 'c')).rejects.toThrow('changed remotely since the last sync');
    await expect(run.rename('b', 'taken')).rejects.toThrow();
    // An editor saves: the file is away for a moment.
    aws.fault('CopyObject', { times: 1, meanwhile: async () => void run.write({ b: 'text' }) });
    await expect(run.rename('b', 'b~')).rejects.toThrow('still needed');
    // The file "b" is still on disk from the fault above, so this rename stops before it copies:
    // no "copy/c" appears below, whereas "copy/b~" was already made.
    await expect(run.rename('b', 'c')).rejects.toThrow('back at its old place');
    expect(await objects()).toEqual({ ...there, 'copy/b~': 'text' });
  });

  test('where versioning is suspended, no older version is lost', async () => {
    await put('copy/a', 'oldest');
    await put('copy/b', 'oldest');
    // Afterwards "a" has "oldest" as its null version beneath "text", "b" has it beneath a delete
    // marker, and "c" has just one version with an id. Deleting or uploading "a", or moving "c" to
    // "b", would each destroy an "oldest".
    await suspend(async () => {
      await put('copy/a', 'text');
      await put('copy/c', 'text');
      await aws.client().send(new DeleteObjectCommand({ Bucket: 'photos', Key: 'copy/b' }));
    });
    const versions = async () => {
      const { Versions = [] } = await aws.client().send(new ListObjectVersionsCommand({ Bucket: 'photos' }));
      // The sizes tell the contents apart: 6 for "oldest", 4 for "text".
      return Versions.map(({ Key, Size }) => `${Key} ${Size}`).sort();
    };
    const before = await versions();
    await expect(run.remove('a')).rejects.toThrow('Turn versioning on first');
    await expect(run.rename('c', 'b')).rejects.toThrow('Turn versioning on first');
    run.write({ a: 'newest' });
    // The bucket's "text" counts as last synced, so the upload is not stopped as a conflict before
    // versioning matters.
    run.known.set('a', entryOf('text'));
    await expect(run.upload('a')).rejects.toThrow('Turn versioning on first');
    expect(await versions()).toEqual(before);
  });
});

test.skipIf(!canMakeDrives)('a drive on which case does not count', async () => {
  const temporary = temporaryFolder();
  using drive = new ExfatDrive(temporary);
  const run = new TestRun();
  rmSync(run.folder, { recursive: true });
  symlinkSync(drive.path, run.folder);
  await put('copy/Foo/Bar', 'text');
  // On this drive the old path still leads to the renamed file. That must not be taken for a file
  // that is back at its old place.
  await run.rename('Foo/Bar', 'foo/bar');
  expect(await objects()).toEqual({ 'copy/foo/bar': 'text' });
  drive.pullOut();
  await expect(run.remove('foo/bar')).rejects.toThrow('Could not check local file (ROOT_EMPTY)');
  expect(await objects()).toEqual({ 'copy/foo/bar': 'text' });
});

test('a server that takes both names for one object keeps it', async () => {
  await put('copy/foo', 'text');
  const run = new TestRun(aws.endpoint);
  // Lowers the case of keys before requests are built, so "Foo" and "foo" reach the same object.
  // Copying and then deleting the old name would delete the only object there is; hence isWritten
  // is false below.
  run.clients.getClient().middlewareStack.add(
    (next) => (args) => {
      const { Key = '' } = args.input as { Key?: string };
      return next({ ...args, input: { ...args.input, Key: Key.toLowerCase() } });
    },
    { step: 'initialize' },
  );
  expect(await run.rename('Foo', 'foo')).toMatchObject({ kind: 'synced', isWritten: false });
  expect(await objects()).toEqual({ 'copy/foo': 'text' });
});

test('a large object moves in parts, which do not stay behind', async () => {
  const run = new TestRun();
  const limits = { singleCopyLimit: 6 * mebibyte, smallest: 5 * mebibyte, mostParts: 10 };
  // Four bytes times 2 MiB make 8 MiB, which is over the single copy limit of 6 MiB. At 5 MiB a
  // part, the least S3 allows for any but the last, two parts are enough.
  const content = 'film'.repeat(2 * mebibyte);
  await put('copy/a', content, { Tagging: 'a=1' });
  const { pendingAborts } = run.store;
  const noted: unknown[] = [];
  aws.fault('CompleteMultipartUpload', {
    status: 403,
    code: 'AccessDenied',
    times: 1,
    // Reads the store while the upload is being completed: it must be noted for discarding by
    // then, so that a program killed at this point still knows of it.
    meanwhile: async () => void noted.push(...pendingAborts.listAllPendingAborts()),
  });
  await expect(run.rename('a', 'b', content, limits)).rejects.toThrow('Access Denied');
  expect(noted).toMatchObject([{ s3Key: 'copy/b', endpoint: 'aws' }]);
  // Joins what the server still holds with what the store still means to discard; both must come
  // out empty.
  const left = async () => {
    const { Uploads = [] } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket: 'photos' }));
    return [...Uploads, ...pendingAborts.listAllPendingAborts()];
  };
  expect(await left()).toEqual([]);
  await run.rename('a', 'b', content, limits);
  expect(Object.keys(await objects())).toEqual(['copy/b']);
  expect(await left()).toEqual([]);

  await put('copy/b', content);
  // The earlier rename left "b" on disk, and a file at the old place would stop the next one.
  rmSync(join(run.folder, 'b'));
  // The step is cancelled in the middle of copying parts. Cleaning up must still get through
  // although the step's own signal has been aborted, and the old object has to stay.
  aws.fault('UploadPartCopy', { times: 1, meanwhile: () => run.stopStep.abort(new Error('Cancelled')) });
  await expect(run.rename('b', 'c', content, limits)).rejects.toThrow('Cancelled');
  expect(Object.keys(await objects())).toEqual(['copy/b']);
  expect(await left()).toEqual([]);
});
