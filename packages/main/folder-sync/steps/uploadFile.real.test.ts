/*
 * Runs uploadFile against an S3 server for tests, and checks both its answer and what the bucket
 * holds afterwards. The tests write files into the folder of a TestUploads, which plans and
 * announces them and remembers what was synced; a test can take that memory away as a crash would.
 * Faults set on the server refuse requests, cut them off, or run something while one is under way,
 * which recreates races and odd servers. All tests share one server, and several compare the whole
 * bucket, so an object left by another test would make them fail.
 */
import { hash } from 'node:crypto';
import { rmSync, truncateSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  DeleteObjectCommand,
  GetObjectAclCommand,
  GetObjectTaggingCommand,
  ListMultipartUploadsCommand,
  PutBucketOwnershipControlsCommand,
  PutBucketWebsiteCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { expect, it, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { putInParts } from '../../../../test/support/putInParts.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { MultipartStoppedError } from '../../transfers/index.ts';
import type { PendingUploadEntry } from '../store/pendingUploads.ts';
import { FileChangedError } from './step.ts';
import { TestUploads } from './testUploads.ts';

const Bucket = 'photos';
/**
 * The tests set and read access rights of single objects, which S3 refuses in a bucket whose owner
 * owns everything. ObjectWriter keeps them in use.
 */
const aws = await startAwsForTests({ bucket: { Bucket, ObjectOwnership: 'ObjectWriter' } });
const { put, head, objects, places } = testBucket(aws);
/**
 * With this encryption an ETag is not the MD5 of the content, so only the content-md5 note can
 * tell what the bytes are.
 */
const kms = { ServerSideEncryption: 'aws:kms' } as const;
/**
 * The notes of this very computer and profile: the device is the one that TestUploads puts into
 * its scope.
 */
const ours = { 'device-id': 'this-computer', 'profile-id': 'photos' };
/**
 * Both outcomes leave file and object in step; they differ in whether bytes had to be sent.
 */
const written = { kind: 'synced', isWritten: true };
const identical = { kind: 'synced', isWritten: false };

it.each(places)(
  'writes a file at %s, and with each edit keeps what else the object has',
  async (_, endpoint) => {
    using sync = new TestUploads(aws.credentials, endpoint);
    // The name has a space, a letter outside ASCII and a literal "%2F". The key must keep all
    // three as they are: decoded once too often, "%2F" would become a slash.
    sync.write({ 'a b/ü%2F.html': 'first' });
    const key = 'copy/a b/ü%2F.html';
    expect(await sync.upload('a b/ü%2F.html')).toMatchObject(written);
    expect(await head(key)).toMatchObject({
      ContentType: 'text/html',
      Metadata: { ...ours, 'content-md5': '8b04d5e3775d298e78455efc5ca404d5' },
    });

    // Somebody writes the same bytes with more about them.
    const { Metadata } = await head(key);
    // Content and content-md5 stay those of the last sync and only the description is new. So the
    // next edit is no conflict, but has to carry all of this over to the object it writes.
    await put(key, 'first', {
      Metadata: { ...Metadata, author: 'Ada', 'posix-mode': '100700' },
      ContentType: 'text/x-own',
      CacheControl: 'no-store',
      Tagging: 'kind=note',
      ACL: 'public-read',
    });
    sync.write({ 'a b/ü%2F.html': 'second' });
    expect(await sync.upload('a b/ü%2F.html')).toMatchObject(written);
    expect(await objects()).toEqual({ [key]: 'second' });
    const replaced = await head(key);
    expect(replaced).toMatchObject({
      ContentType: 'text/x-own',
      CacheControl: 'no-store',
      Metadata: { ...ours, author: 'Ada', 'content-md5': 'a9f0e61a137d86aa9db53465e0801612' },
    });
    // The old mode described the file as it was once. sendFile drops it from what it keeps, and it
    // would come back only if the profile had modes noted.
    expect(replaced.Metadata).not.toHaveProperty('posix-mode');
    const { TagSet } = await aws.client().send(new GetObjectTaggingCommand({ Bucket, Key: key }));
    expect(TagSet).toEqual([{ Key: 'kind', Value: 'note' }]);
    const { Grants } = await aws.client().send(new GetObjectAclCommand({ Bucket, Key: key }));
    // The owner's own grant is FULL_CONTROL, so a READ entry can only come from the public right
    // that was set above.
    expect(Grants).toContainEqual(expect.objectContaining({ Permission: 'READ' }));
  },
);

// Public reading is given only where no object was found. One that is replaced keeps its own
// rights instead, as the test above shows.
it('lets everybody read what is new in the bucket of a web site', async () => {
  const WebsiteConfiguration = { IndexDocument: { Suffix: 'index.html' } };
  await aws.client().send(new PutBucketWebsiteCommand({ Bucket, WebsiteConfiguration }));
  using sync = new TestUploads(aws.credentials);
  sync.write({ page: 'new' });
  await sync.upload('page');
  const { Grants } = await aws.client().send(new GetObjectAclCommand({ Bucket, Key: 'copy/page' }));
  expect(Grants).toContainEqual(expect.objectContaining({ Permission: 'READ' }));
});

/**
 * Also the ETag, once in quotes, of an object that was written whole and without KMS.
 */
const md5Of = (content: string) => hash('md5', content);
/**
 * The synced file is of 2 January, so at('03') is a note made after that sync and at('01') one
 * made before it.
 */
const at = (time: string) => ({ 'local-mtime': `2026-01-${time}T00:00:00.000Z` });

/** What is in the bucket when "now" is to go where "old" was synced on the second of January. */
type Situation = [content: string, noted: object, more?: Partial<PutObjectCommandInput> | 'in parts'];
/**
 * The outer key is the expected outcome, the inner one names the situation and becomes part of the
 * path. Similar rows differ in one respect that decides: "new" with our notes may be replaced, but
 * not with the profile of another, without notes, or with a mirelo-key that is the hash of another
 * key. Rows without a mirelo-key count as noted in place.
 */
const known: Record<'written' | 'identical' | 'conflict', Record<string, Situation>> = {
  written: {
    'what was synced': ['old', { ...ours, 'content-md5': md5Of('old') }],
    'the same bytes, which somebody has written anew': ['old', {}],
    'what this computer has written since, as a crash has made it forget': [
      'new',
      { ...ours, ...at('03'), 'content-md5': md5Of('new') },
    ],
    'the same in parts': ['new', { ...ours, 'content-md5': md5Of('new') }, 'in parts'],
    'the same, encrypted': ['new', { ...ours, 'content-md5': md5Of('new') }, kms],
  },
  identical: {
    'these bytes of another computer': ['now', { 'device-id': 'other', 'content-md5': md5Of('now') }],
    'these bytes of another tool': ['now', {}],
    'these bytes, encrypted': ['now', { 'device-id': 'other', 'content-md5': md5Of('now') }, kms],
  },
  conflict: {
    'what another computer has written': ['new', { 'device-id': 'other', 'content-md5': md5Of('new') }],
    'what another profile has written': [
      'new',
      { ...ours, 'profile-id': 'other', 'content-md5': md5Of('new') },
    ],
    'what another tool has written': ['new', {}],
    'what another tool has written, which has kept the notes': [
      'new',
      { ...ours, 'content-md5': md5Of('old') },
    ],
    'the same in parts': ['new', { ...ours, 'content-md5': md5Of('old') }, 'in parts'],
    'the same, encrypted': ['new', { ...ours, 'content-md5': md5Of('old') }, kms],
    'what this computer has written, and forgotten with more: the file may be older': [
      'newer',
      { ...ours, ...at('03'), 'content-md5': md5Of('newer') },
    ],
    'an earlier version, which somebody has brought back': [
      'ago',
      { ...ours, ...at('01'), 'content-md5': md5Of('ago') },
    ],
    'what this computer has written to another place, from where somebody has copied it': [
      'new',
      { ...ours, ...at('03'), 'content-md5': md5Of('new'), 'mirelo-key': md5Of('elsewhere') },
    ],
  },
};

it('replaces only what it knows', async () => {
  using sync = new TestUploads(aws.credentials);
  // What the computer remembers of the last sync: "old", three bytes long, with the ETag that a
  // plain upload of it has. The file now says "now", so it counts as edited in every situation.
  const entry = { size: 3, mtimeMs: Date.parse('2026-01-02'), md5: md5Of('old'), eTag: `"${md5Of('old')}"` };
  const results: Record<string, Record<string, string>> = {};
  const expected: typeof results = {};
  for (const [outcome, situations] of Object.entries(known)) {
    results[outcome] = {};
    expected[outcome] = {};
    for (const [name, [content, noted, more]] of Object.entries(situations)) {
      const path = `${outcome}/${name}`;
      const Metadata = noted as Record<string, string>;
      if (more === 'in parts')
        await putInParts(aws.client(), { Bucket, Key: `copy/${path}`, Body: content, Metadata });
      else await put(`copy/${path}`, content, { Metadata, ...more });
      sync.write({ [path]: 'now' });
      // Set anew for each path, as the memory goes by path and a finished upload replaces the
      // entry.
      sync.known.set(path, entry);
      // The file was about to be sent when the program was ended.
      const sent = { relPath: path, md5: md5Of('new'), size: 3, mtimeMs: entry.mtimeMs };
      // Only the MD5 of "new" is announced. This is how "new" can be known as our own after a
      // crash, while "newer" with the same kind of notes stays a conflict. An announcement alone
      // is not enough: "new" without notes is a conflict too.
      sync.store.announcedUploads.announce('photos', [sent]);
      const found = await sync.upload(path);
      results[outcome][name] =
        found.kind === 'conflict' ? 'conflict' : found.isWritten ? 'written' : 'identical';
      expected[outcome][name] = outcome;
      // The answer alone could be wrong about the bucket. After a conflict the foreign content
      // must still be there; "identical" and "written" both end with "now".
      expect((await objects())[`copy/${path}`]).toBe(outcome === 'conflict' ? content : 'now');
    }
  }
  // Compared as a whole after the loop, so that a failure names every situation with a wrong
  // outcome.
  expect(results).toEqual(expected);
});

it('is in no conflict with itself when its answers or notes get lost', async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: 'one' });
  // The server stores the object, but its answer never arrives. Sending again meets the object of
  // the first try, which must not pass for somebody else's.
  aws.fault('PutObject', { times: 1, cutReplyAfter: 0 });
  expect(await sync.upload('note')).toMatchObject(written);
  const before = sync.known.get('note')!;
  // Two ways to forget: going back to the entry of "one", which is out of date by then, and having
  // no entry at all.
  for (const [index, lost] of [() => sync.known.set('note', before), () => sync.known.clear()].entries()) {
    sync.write({ note: `${index}` });
    await sync.upload('note');
    lost();
    expect(await sync.upload('note')).toMatchObject(identical);
    // Needed a second time, as the identical upload has just put the file back among the known
    // ones.
    lost();
    sync.write({ note: `${index} edited` });
    expect(await sync.upload('note')).toMatchObject(written);
  }
});

// None of these objects has notes, and the computer knows nothing of them. That the bytes are
// equal has to be enough.
it('adopts what a full prefix has already, and sends nothing of it again', async () => {
  using sync = new TestUploads(aws.credentials);
  const names = ['a', 'b', 'c', 'd'];
  for (const name of names) {
    sync.write({ [name]: name });
    await put(`copy/${name}`, name);
  }
  // Forgets the requests made so far; the objects put above would otherwise be counted as sent by
  // the sync.
  aws.reset();
  for (const name of names) expect(await sync.upload(name)).toMatchObject(identical);
  expect(aws.requests('PutObject')).toEqual([]);
  sync.write({ e: 'e' });
  expect(await sync.upload('e')).toMatchObject(written);
});

// A new file is sent on the condition that nothing is at its place, a known one on the condition
// that the object found is still there. Both conditions have to hold off the intruder.
it.each(['new', 'known'])(
  'overwrites nothing that comes to the place of a %s file at the last moment',
  async (state) => {
    using sync = new TestUploads(aws.credentials);
    sync.write({ note: 'first' });
    if (state === 'known') await sync.upload('note');
    sync.write({ note: 'ours' });
    // Set only after the first upload of the known file, which would otherwise use it up. The
    // foreign object arrives when the check is over and the file is already being sent.
    aws.fault('PutObject', { times: 1, meanwhile: () => put('copy/note', 'theirs') });
    const outcome = await sync.upload('note');
    // The foreign object has no notes, so its MD5 and device are null. Its ETag is what a later
    // approval can refer to.
    expect(outcome).toMatchObject({
      kind: 'conflict',
      conflict: {
        profileId: 'photos',
        relPath: 'note',
        localMd5: md5Of('ours'),
        remoteMd5: null,
        remoteDeviceId: null,
        remoteEtag: `"${md5Of('theirs')}"`,
        kind: 'multi-device',
      },
    });
    expect(await objects()).toEqual({ 'copy/note': 'theirs' });
  },
);

it('overwrites what the user has agreed to, and nothing that comes later', async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: 'ours' });
  // Answers the conflict, or undefined once the file is in step. Each conflict is passed on to the
  // next call as what the user has agreed to.
  const decide = async (approved?: SyncConflict) => {
    const outcome = await sync.upload('note', undefined, approved);
    return outcome.kind === 'conflict' ? outcome.conflict : undefined;
  };
  await put('copy/note', 'theirs');
  const first = await decide();
  await put('copy/note', 'theirs again');
  // The approval was for "theirs" and does not cover "theirs again", whose ETag is another. The
  // same goes for the next two steps: a deletion is not what was approved, nor is an object that
  // appears after the deletion was.
  const second = await decide(first);
  expect(second).toMatchObject({ remoteEtag: `"${md5Of('theirs again')}"` });
  await aws.client().send(new DeleteObjectCommand({ Bucket, Key: 'copy/note' }));
  const third = await decide(second);
  expect(third).toMatchObject({ kind: 'remote-deleted', remoteEtag: null, remoteLastModified: null });
  await put('copy/note', 'back');
  const fourth = await decide(third);
  expect(fourth).toMatchObject({ kind: 'multi-device' });
  // The object has another time, but nobody has changed it.
  expect(await decide({ ...fourth!, remoteLastModified: 1 })).toBeUndefined();
  expect(await objects()).toEqual({ 'copy/note': 'ours' });
});

// Covers both ways of sending: one byte goes whole, 6 MiB go in parts.
it.each([
  ['small', 'x'],
  ['larger', 'x'.repeat(6 * 1024 ** 2)],
])('leaves a %s file that has changed since it was read to the next run', async (_, content) => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: content });
  const plan = sync.plan('note');
  // Replaces only the first letter, so the size stays the same too. With the time put back below,
  // nothing but the content gives the change away.
  sync.write({ note: content.replace('x', 'y') });
  // Some editors keep the time of a file, and some drives know only seconds.
  utimesSync(plan.absolutePath, plan.mtimeMs / 1000, plan.mtimeMs / 1000);
  await expect(sync.upload(plan)).rejects.toBeInstanceOf(FileChangedError);
  // A missing file fails with ENOENT, which sendFile turns into the same error. The earlier plan
  // is used again because a new one could not be made without the file.
  rmSync(plan.absolutePath);
  await expect(sync.upload(plan)).rejects.toBeInstanceOf(FileChangedError);
  expect(await objects()).toEqual({});
  // An upload in parts that was begun and given up would still be listed here, though no object
  // can be seen.
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
  expect(Uploads).toBeUndefined();
});

it('leaves nothing half uploaded behind when answers are lost, or the program ends right after an upload', async () => {
  using sync = new TestUploads(aws.credentials);
  const { pendingUploads } = sync.store;
  sync.write({ film: 'x'.repeat(6 * 1024 ** 2) });
  // The server has begun an upload whose id the program never learns. It must not stay open
  // either, as the empty list below shows.
  aws.fault('CreateMultipartUpload', { times: 1, cutReplyAfter: 0 });
  const noted = Promise.withResolvers<PendingUploadEntry>();
  // Catches the entry while the upload is being completed, the last moment at which it is sure to
  // be in the store.
  const note = () => noted.resolve(pendingUploads.getPendingUploads()[0]!);
  aws.fault('CompleteMultipartUpload', { meanwhile: note });
  expect(await sync.upload('film')).toMatchObject(written);
  const { Uploads } = await aws.client().send(new ListMultipartUploadsCommand({ Bucket }));
  expect(Uploads).toBeUndefined();

  // Recreates a program that ended after the object was whole, but before the entry was removed
  // and the file remembered. The next run has to recognise its object and clear the entry away.
  await pendingUploads.addPendingUpload(await noted.promise);
  sync.known.clear();
  expect(await sync.upload('film')).toMatchObject(identical);
  expect(pendingUploads.getPendingUploads()).toEqual([]);
});

it('sends a large file in parts, also to a web site without access rights', async () => {
  const WebsiteConfiguration = { IndexDocument: { Suffix: 'index.html' } };
  // This bucket takes no access rights for single objects, yet being a web site it asks for public
  // ones. The upload must succeed all the same.
  const OwnershipControls = { Rules: [{ ObjectOwnership: 'BucketOwnerEnforced' as const }] };
  await aws.client().send(new PutBucketWebsiteCommand({ Bucket, WebsiteConfiguration }));
  await aws.client().send(new PutBucketOwnershipControlsCommand({ Bucket, OwnershipControls }));
  using sync = new TestUploads(aws.credentials);
  sync.write({ 'film.mp4': '' });
  // Lengthens the empty file to 6 MiB of zeros, enough for an upload in parts.
  truncateSync(join(sync.folder, 'film.mp4'), 6 * 1024 ** 2);
  const plan = sync.plan('film.mp4');
  expect(await sync.upload(plan)).toMatchObject(written);
  expect(await head('copy/film.mp4')).toMatchObject({
    ContentLength: plan.size,
    ContentType: 'video/mp4',
    Metadata: { ...ours, 'content-md5': plan.md5 },
  });
  // The ETag of an object in parts is not the MD5 of its content. With the memory gone, the
  // content-md5 note is what shows that the bytes are the same.
  sync.known.clear();
  expect(await sync.upload('film.mp4')).toMatchObject(identical);
  // Size and time still fit the file, but the planned MD5 does not. That counts as a changed file,
  // and the object stays.
  await expect(sync.upload({ ...plan, md5: md5Of('before') })).rejects.toBeInstanceOf(FileChangedError);
});

it.each(places)('writes nothing at %s where it may not look', async (_, endpoint) => {
  using sync = new TestUploads(aws.credentials, endpoint);
  sync.write({ secret: 'ours', open: 'open' });
  await put('copy/secret', 'theirs');
  // Only looking is forbidden, and only at this key; writing would succeed. The upload has to fail
  // by itself instead of replacing what it could not see.
  aws.fault({ operation: 'HeadObject', key: 'copy/secret' }, { status: 403, code: 'AccessDenied' });
  await expect(sync.upload('secret')).rejects.toThrow(/^Conflict safety check failed: \w/);
  expect(await sync.upload('open')).toMatchObject(written);
  expect(await objects()).toEqual({ 'copy/secret': 'theirs', 'copy/open': 'open' });
});

it.each([
  ['refuses conditions', { status: 501, code: 'NotImplemented' }],
  ['takes no condition for fulfilled', { status: 412, code: 'PreconditionFailed' }],
  ['overlooks conditions', { ignoreConditions: true }],
])('syncs with a server that %s', async (_, fault) => {
  using sync = new TestUploads(aws.credentials, aws.endpoint);
  // Without a limit on their number the faults last for the whole test. "first" is sent to a free
  // place and "second" over a known object, so each kind of condition gets its turn.
  for (const name of ['if-match', 'if-none-match'])
    aws.fault({ operation: 'PutObject', headers: { [name]: /./ } }, fault);
  for (const content of ['first', 'second']) {
    sync.write({ note: content });
    expect(await sync.upload('note')).toMatchObject(written);
  }
  // Conditions are of no use with these servers, so the foreign objects have to be noticed by
  // looking before anything is sent: one at the place of a known file, one at that of a new file.
  await put('copy/note', 'theirs');
  await put('copy/other', 'theirs');
  sync.write({ note: 'third', other: 'ours' });
  for (const name of ['note', 'other']) expect(await sync.upload(name)).toMatchObject({ kind: 'conflict' });
  expect(await objects()).toEqual({ 'copy/note': 'theirs', 'copy/other': 'theirs' });
});

// Each row has the bucket whose conditions fail, the If-Match values that are refused, and what
// else happens to the last request. The pattern with a quote lets the same ETag through once its
// quotes are gone.
it.each([
  ['refuses conditions in another bucket', 'kept', /./, {}],
  ['knows ETags only without their quotes', Bucket, /"/, {}],
  ['refuses conditions, and has to be asked twice', Bucket, /./, { cutRequestAfter: 0 }],
])(
  'replaces nothing that comes at the last moment to a server that %s',
  async (_, bucketName, eTag, fault) => {
    using sync = new TestUploads(aws.credentials, aws.endpoint);
    await aws.client().send(new CreateBucketCommand({ Bucket: 'kept' }));
    aws.fault(
      { operation: 'PutObject', bucket: bucketName, headers: { 'if-match': eTag } },
      { status: 412, code: 'PreconditionFailed' },
    );
    // In the first row this scope leads to the other bucket. What is learned there about
    // conditions must not weaken those in "photos", where the note is.
    const scope = sync.scope({ profile: { ...sync.profile, bucketName } });
    sync.write({ note: 'first' });
    await sync.upload('note');
    for (const content of ['first', 'second']) {
      // The second round replaces an object and so meets the refusal of If-Match. The program has
      // to find its way around that before the decisive upload of the note.
      sync.write({ other: content });
      expect(await sync.upload('other', scope)).toMatchObject(written);
    }
    sync.write({ note: 'second' });
    const meanwhile = () => put('copy/note', 'theirs');
    aws.fault({ operation: 'PutObject', key: 'copy/note' }, { times: 1, meanwhile, ...fault });
    expect(await sync.upload('note')).toMatchObject({ kind: 'conflict' });
    // Not compared as a whole: in two of the rows "copy/other" is in this bucket as well.
    expect(await objects()).toMatchObject({ 'copy/note': 'theirs' });
  },
);

it('goes on with an upload whose sign-in has ended as soon as there is another', async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: 'ours' });
  // The keys are valid in both calls; only the identity they are filed under changes. Under a
  // foreign one they may not be used for the owner of this run.
  const signIn = (editIdentity: string) =>
    sync.work.updateCredentials({ credentials: aws.credentials, authMode: 'accessKey', editIdentity });
  signIn('somebody else');
  // The second look comes after the first upload has found no keys.
  aws.fault('HeadObject', { after: 1, times: 1, meanwhile: () => signIn(aws.credentials.accessKeyId) });
  expect(await sync.upload('note')).toMatchObject(written);
});

it('ends when it is told to, and tells that from a failure', async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: 'ours', other: 'ours' });
  // This upload has to come first: the signal of a TestUploads stays aborted, so after the stop
  // below nothing could fail for a reason of its own.
  aws.fault(
    { operation: 'PutObject', key: 'copy/other' },
    { status: 403, code: 'AccessDenied', message: 'No' },
  );
  await expect(sync.upload('other')).rejects.toMatchObject({ code: 'AccessDenied', message: 'No' });
  const stop = new MultipartStoppedError('pause');
  aws.fault('PutObject', { cutRequestAfter: 0, freeze: true, meanwhile: () => sync.stop.abort(stop) });
  // The very object given to abort must come out, not a wrapped one, as its reason tells a pause
  // from a cancellation.
  await expect(sync.upload('note')).rejects.toBe(stop);
  expect(await objects()).toEqual({});
});

it('can be stopped while there is no network', async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: 'ours' });
  const reconnect = await aws.disconnect();
  const upload = sync.upload('note');
  const stop = new MultipartStoppedError('cancel');
  // Stops only after the wait was reported, so that the request is certainly being held up. The
  // default of one second would be too short for that.
  await vi.waitFor(() => expect(sync.waits).toEqual(['Waiting for the network…']), { timeout: 30_000 });
  sync.stop.abort(stop);
  await expect(upload).rejects.toBe(stop);
  // The server is shared, so the network has to be back for the tests that follow.
  await reconnect();
});

it('says that it waits for the network, and goes on by itself', async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ first: 'ours', next: 'ours' });
  // Both uploads share this scope, and with it what was learned about the bucket. Without it every
  // call would make a new one and start its questions afresh.
  const scope = sync.scope();
  await sync.upload('first', scope);
  const reconnect = await aws.disconnect();
  const upload = sync.upload('next', scope);
  await vi.waitFor(() => expect(sync.waits).toEqual(['Waiting for the network…']), { timeout: 30_000 });
  await reconnect();
  expect(await upload).toMatchObject(written);
  // The undefined tells that the wait is over. It may come later than the result, as sendOnce does
  // not wait for the request that reports it.
  await vi.waitFor(() => expect(sync.waits).toEqual(['Waiting for the network…', undefined]), {
    timeout: 30_000,
  });
});

it("keeps to the profile's limit, also with a small file", async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: 'x'.repeat(100_000) });
  await sync.upload('note', sync.scope({ profile: { ...sync.profile, bandwidthLimitBps: 200_000 } }));
  // The defaults make the difference zero if no request was recorded, so the test fails instead of
  // passing unnoticed. At the limit the 100,000 bytes take about half a second; 300 ms leave some
  // room.
  const [{ startedAt, endedAt } = { startedAt: 0, endedAt: 0 }] = aws.requests('PutObject');
  expect(endedAt! - startedAt).toBeGreaterThan(300);
});

it('finds that an ordinary upload of the program has brought other content', async () => {
  using sync = new TestUploads(aws.credentials);
  sync.write({ note: 'synced' });
  await sync.upload('note');
  sync.write({ note: 'uploaded' });
  const { uploads } = sync.services.transfers;
  const place = { bucketName: Bucket, s3Key: 'copy/note', filePath: join(sync.folder, 'note') };
  // Goes past the sync: nothing is announced or remembered, and the object gets no content-md5.
  // The sync still knows "synced", so it must not take "uploaded" for its own and overwrite it
  // with the edit.
  await uploads.uploadSingleFile({ ...place, owner: sync.identity.currentOwner()! });
  expect((await head('copy/note')).Metadata).not.toHaveProperty('content-md5');
  sync.write({ note: 'edited' });
  expect(await sync.upload('note')).toMatchObject({ kind: 'conflict' });
});
