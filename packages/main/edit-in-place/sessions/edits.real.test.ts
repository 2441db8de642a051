/*
 * Runs edit sessions against a test S3 server and compares the bucket, the local copy and what the
 * session reports. The usual path is to put an object, open it through `TestEdits`, write to the
 * local path as a program would, and poll until the save has arrived or stopped. Failures are set
 * on the server with `aws.fault`, so the session meets them as real answers, delays or cut
 * connections. All tests share one server and one bucket, and many compare the bucket's whole
 * content, so they count on finding nothing there but what they put themselves. `using` ends each
 * `TestEdits` with its block, also when an expectation fails.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { brotliCompressSync, brotliDecompressSync, gunzipSync, gzipSync } from 'node:zlib';
import { GetObjectCommand, GetObjectTaggingCommand, PutObjectTaggingCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import type { Match } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeExt4Drives, Ext4Drive } from '../../../../test/support/ext4Drive.ts';
import { saveThroughMount } from '../../../../test/support/saveThroughMount.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestEdits } from './testEdits.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { head, objects, places, put } = testBucket(aws);
/**
 * An upper limit for `expect.poll`, in milliseconds: a poll returns as soon as its expectation
 * holds, so a longer time costs nothing in a run that passes.
 */
const patience = { timeout: 15_000 };
/**
 * A second key pair that differs from `aws.credentials`, so that requests signed with it can be
 * told apart by their `accessKeyId`.
 */
const others = { accessKeyId: 'other', secretAccessKey: 'other' };

/** The object's bytes as they are. */
const stored = async (Key: string) => {
  // The SDK does not undo a `ContentEncoding`: a packed object arrives packed here, and the test
  // has to unpack it itself.
  const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: 'photos', Key }));
  return Buffer.from(await Body!.transformToByteArray());
};
const statusOf = async (edits: TestEdits) => (await edits.now()).status;

test.each(places)('a save at %s goes back to the object, which keeps all else', async (_place, endpoint) => {
  using edits = new TestEdits(aws.credentials, endpoint);
  // Type, cache rule, storage class, author and tags are each looked for after the save. The
  // modification time in the metadata is there to show the opposite: it must not outlive the
  // content it was stored with.
  await put('docs/list.md', 'first', {
    ContentType: 'text/x-notes',
    CacheControl: 'no-cache',
    StorageClass: 'STANDARD_IA',
    Metadata: { author: 'Ana', 'mirelo-local-mtime': '1' },
    Tagging: 'topic=sea',
  });
  const { localPath } = await edits.open('docs/list.md');
  expect(edits.opened).toEqual([localPath]);
  expect(readFileSync(localPath, 'utf8')).toBe('first');
  // The mask cuts off the bits for the file type. What is left, 0o600, lets the owner read and
  // write and gives nobody else access.
  expect(statSync(localPath).mode & 0o777).toBe(0o600);

  // What others set meanwhile stays as well.
  const TagSet = [{ Key: 'topic', Value: 'land' }];
  const place = { Bucket: 'photos', Key: 'docs/list.md' };
  // The tag changes from `sea` to `land` after the open. A save that put back the tags as they
  // were at the open would end with `sea` and fail the last expectation.
  await aws.client().send(new PutObjectTaggingCommand({ ...place, Tagging: { TagSet } }));
  writeFileSync(localPath, 'second');
  // The list is compared as a whole, so a failure or a pause told between the start and the upload
  // would fail here too.
  await expect.poll(() => edits.told, patience).toEqual(['started', 'uploading', 'uploaded']);
  expect(await objects()).toEqual({ 'docs/list.md': 'second' });
  // The list of uploads has none of it.
  expect(new Set(edits.events.map(([channel]) => channel))).toEqual(new Set(['editInPlace:event']));
  const { Metadata, ...rest } = await head('docs/list.md');
  expect(rest).toMatchObject({
    ContentType: 'text/x-notes',
    CacheControl: 'no-cache',
    StorageClass: 'STANDARD_IA',
  });
  expect(Metadata).toMatchObject({ author: 'Ana' });
  expect(Metadata).not.toHaveProperty('mirelo-local-mtime');
  expect((await aws.client().send(new GetObjectTaggingCommand(place))).TagSet).toEqual(TagSet);
});

// Each row gives the encoding, how the test packs the first content, and how it unpacks what the
// session has stored.
test.each([
  ['gzip', gzipSync, gunzipSync],
  ['br', brotliCompressSync, brotliDecompressSync],
])(
  'a program gets the text of what is stored with %s, and saves it in the same way',
  async (ContentEncoding, pack, unpack) => {
    using edits = new TestEdits(aws.credentials);
    await put('page.html', pack('first'), { ContentEncoding, ContentType: 'text/html' });
    const { localPath } = await edits.open('page.html');
    expect(readFileSync(localPath, 'utf8')).toBe('first');
    for (const text of ['second', 'third']) {
      writeFileSync(localPath, text);
      await expect.poll(async () => String(unpack(await stored('page.html'))), patience).toBe(text);
      // Waits until the session is at rest before the next text is written, so that `third` is a
      // save of its own and does not fall into the upload of `second`.
      await expect.poll(() => statusOf(edits), patience).toBe('watching');
    }
    expect(await head('page.html')).toMatchObject({ ContentEncoding, ContentType: 'text/html' });
    // A packed copy left beside the page would show up in this listing. It is polled because the
    // folder may be tidied only after the status has changed.
    await expect.poll(() => readdirSync(dirname(localPath)), patience).toEqual(['page.html']);
  },
);

test('a save of a compressed text whose answer was lost is found again', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('page.html', gzipSync('first'), { ContentEncoding: 'gzip' });
  const { localPath } = await edits.open('page.html');
  // The server takes the object but the connection ends before any byte of the answer, so the
  // client cannot know whether the save has arrived. With `times: 1` later requests are answered
  // normally.
  aws.fault('PutObject', { times: 1, cutReplyAfter: 0 });
  writeFileSync(localPath, 'second');
  // The save has to count as one upload, although its own request ended in an error.
  await expect.poll(async () => (await edits.now()).uploadCount, patience).toBe(1);
  expect(await edits.now()).toMatchObject({ status: 'watching', pendingChange: false });
  expect(String(gunzipSync(await stored('page.html')))).toBe('second');
});

test('a save whose answer was lost is not taken for what somebody has made of it through a mount', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('letter.txt', 'first');
  const { localPath } = await edits.open('letter.txt');
  aws.fault('PutObject', { times: 1, cutReplyAfter: 0 });
  // Matches a HeadObject only once a PutObject has been sent. The looks at the object before the
  // upload pass untouched, and the one that follows the lost answer is caught.
  const isLater: Match = ({ operation }) =>
    operation === 'HeadObject' && aws.requests('PutObject').length > 0;
  // `the` and `teh` are both 3 bytes long, so the size cannot show that somebody else has written
  // the object in between.
  const meanwhile = () =>
    saveThroughMount(aws.client(), { Bucket: 'photos', Key: 'letter.txt', Body: 'the' });
  aws.fault(isLater, { times: 1, meanwhile });
  writeFileSync(localPath, 'teh');
  await expect.poll(() => statusOf(edits), patience).toBe('conflict');
  // The other writer's text stays in the bucket: the session must neither take it for its own save
  // nor write over it.
  expect(await objects()).toEqual({ 'letter.txt': 'the' });
});

test('a small object that would fill the disk is not unpacked', async () => {
  using edits = new TestEdits(aws.credentials);
  // 101 * 1024 ** 2 zero bytes are 105,906,176 bytes, which gzip brings down to roughly a
  // thousandth. The stored size looks harmless, and the limit is passed only while unpacking.
  await put('bomb.txt', gzipSync(Buffer.alloc(101 * 1024 ** 2)), { ContentEncoding: 'gzip' });
  await expect(edits.open('bomb.txt')).rejects.toThrow('more than 100 MB');
});

test('who may not read the tags is told that saves drop them, and a failed look at them drops none', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first', { Tagging: 'topic=sea' });
  // `fault` returns the function that takes the fault away again, so the refusal can last for the
  // open and end before the save.
  const mend = aws.fault('GetObjectTagging', { status: 403, code: 'AccessDenied' });
  const { notes, localPath } = await edits.open('list.md');
  expect(notes).toEqual([expect.stringContaining('saved edits will carry no tags')]);
  mend();
  // This answer is no refusal of access, so it does not tell whether there are tags. The save has
  // to stop with an error, since sending it could drop `topic=sea`.
  aws.fault('GetObjectTagging', { status: 400, code: 'Odd' });
  writeFileSync(localPath, 'second');
  await expect.poll(() => statusOf(edits), patience).toBe('error');
  expect(await objects()).toEqual({ 'list.md': 'first' });
  // The change still counts as pending after the error, so a later resume has something to send.
  expect(await edits.now()).toMatchObject({ pendingChange: true });
});

// Each row holds the expected code, what is put or broken beforehand, and the key where it is not
// `list.md`.
test.for<[code: string, prepare: () => Promise<unknown>, key?: string]>([
  ['NOT_FOUND', async () => {}],
  ['ARCHIVED', () => put('list.md', 'cold', { StorageClass: 'GLACIER' })],
  ['UNSUPPORTED_TYPE', () => put('run.sh', 'rm -r'), 'run.sh'],
  [
    'DOWNLOAD_FAILED',
    async () => {
      await put('list.md', 'first');
      // Just GetObject is refused, so other requests about the object still succeed and the
      // failure comes with the download itself.
      aws.fault({ operation: 'GetObject' }, { status: 403, code: 'AccessDenied' });
    },
  ],
])('what cannot be opened (%s) leaves nothing behind', async ([code, prepare, key = 'list.md']) => {
  using edits = new TestEdits(aws.credentials);
  await prepare();
  const reply = await edits.api.editInPlaceStart({ bucket: 'photos', key });
  // The text must begin like a sentence for the user. The dot is allowed for messages that start
  // with a file extension.
  expect(reply).toMatchObject({ success: false, code, error: expect.stringMatching(/^[A-Z.]/) });
  expect((await edits.api.editInPlaceList()).sessions).toEqual([]);
  const root = join(edits.home, 'edit-in-place');
  // The root folder may be missing altogether or be empty; both count as nothing left behind.
  expect(existsSync(root) ? readdirSync(root) : []).toEqual([]);
  expect(edits.opened).toEqual([]);
});

test.runIf(canMakeExt4Drives)('a full disk is told before anything is fetched', async () => {
  using drive = new Ext4Drive(temporaryFolder(), 16);
  using edits = new TestEdits(aws.credentials, undefined, drive.path);
  await put('film.mp4', Buffer.alloc(20 * 1024 ** 2));
  await expect(edits.open('film.mp4')).rejects.toThrow('Not enough free disk space');
  // Without any GetObject, the refusal must rest on the size known beforehand and not on a write
  // that failed halfway.
  expect(aws.requests({ operation: 'GetObject' })).toEqual([]);
});

test('a link in the place of the local file is not followed, and the next save goes on', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  const secret = join(edits.home, 'secret');
  writeFileSync(secret, 'private');
  rmSync(localPath);
  // If the session followed the link, `private` would be uploaded as the new content of `list.md`.
  symlinkSync(secret, localPath);
  await expect.poll(() => statusOf(edits), patience).toBe('error');
  expect((await edits.now()).lastError).toContain('replaced by a link');
  expect(await objects()).toEqual({ 'list.md': 'first' });
  // `rmSync` removes the link and not the file it points to. An ordinary file in its place must
  // then be noticed without a resume, even though the status was `error`.
  rmSync(localPath);
  writeFileSync(localPath, 'second');
  await expect.poll(objects, patience).toEqual({ 'list.md': 'second' });
});

test('a save without a network says so, and goes on by itself', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  const reconnect = await aws.disconnect();
  writeFileSync(localPath, 'second');
  await expect.poll(async () => (await edits.now()).waiting, patience).toBe('Waiting for the network…');
  expect(await edits.now()).toMatchObject({ pendingChange: true });
  await reconnect();
  // `uploading` stands here once: the wait for the network and the new attempt belong to the same
  // save and are not told as a second one.
  await expect.poll(() => edits.told, patience).toEqual(['started', 'uploading', 'uploaded']);
  expect(await objects()).toEqual({ 'list.md': 'second' });
  // `note` drops fields that are undefined, so the field has to be absent and not just empty.
  expect(await edits.now()).not.toHaveProperty('waiting');
});

test('a save goes on by itself after a server that has not answered for a while', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  // The fault ends by itself after three answers. The test calls no resume, so the session must
  // try again on its own.
  aws.fault('HeadObject', { times: 3, status: 503, code: 'SlowDown' });
  writeFileSync(localPath, 'second');
  await expect.poll(() => edits.told, patience).toEqual(['started', 'uploading', 'uploaded']);
});

test('a failed save is sent again by its session only, which minds what others have written', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { id, localPath } = await edits.open('list.md');
  const mend = aws.fault('PutObject', { status: 403, code: 'AccessDenied' });
  writeFileSync(localPath, 'second');
  await expect.poll(() => statusOf(edits), patience).toBe('error');
  mend();
  const plain = {
    bucketName: 'photos',
    s3Key: 'list.md',
    filePath: localPath,
    owner: edits.identity.currentOwner()!,
  };
  // The fault is already gone, so this retry would succeed if it were let through. A plain upload
  // of the same file to the same key is refused because it would pass by the session's look at
  // what others have written.
  expect(await edits.transfers.uploads.retryFileUpload(plain)).toMatchObject({ code: 'EDIT_IN_PLACE' });
  expect(await objects()).toEqual({ 'list.md': 'first' });
  expect(await edits.api.editInPlaceResume({ sessionId: id })).toMatchObject({ success: true });
  await expect.poll(objects, patience).toEqual({ 'list.md': 'second' });
});

test('an object that is open is shown again, and one that others have changed since is left alone', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { id, localPath } = await edits.open('list.md');
  await put('list.md', 'theirs');
  expect(await edits.open('list.md')).toMatchObject({ id });
  expect(edits.opened).toEqual([localPath, localPath]);
  expect(readFileSync(localPath, 'utf8')).toBe('first');
  // An event with a message appears as its type and the text. The second `started` carries the
  // warning, and the local copy keeps `first`, so edits made there are not overwritten.
  expect(edits.told).toEqual(['started', expect.stringContaining('started: list.md has changed on S3')]);
  // A program has deleted the copy: it is fetched anew.
  rmSync(dirname(localPath), { recursive: true });
  const anew = await edits.open('list.md');
  // A new id shows that the old session was given up rather than refilled. The new copy holds
  // `theirs`, the content that is in the bucket now.
  expect(anew.id).not.toBe(id);
  expect(readFileSync(anew.localPath, 'utf8')).toBe('theirs');
});

test('nothing is sent under another sign-in, and the save arrives after the return', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { id, localPath } = await edits.open('list.md');
  const held = Promise.withResolvers<void>();
  // Holds the next look at the object until the test lets it go, so that the sign-in changes in
  // the middle of a save.
  aws.fault({ operation: 'HeadObject' }, { times: 1, delay: held.promise });
  writeFileSync(localPath, 'second');
  // The open has sent one HeadObject and the save sends the second, so at 2 the save is known to
  // hang in the held request.
  await expect.poll(() => aws.requests('HeadObject').length, patience).toBe(2);
  edits.signIn(others);
  held.resolve();
  // The upload was cut off while its status was `uploading`; `pause` turns that into a pending
  // change, or the save would be forgotten.
  expect(await edits.now()).toMatchObject({ status: 'paused', pausedBy: 'identity', pendingChange: true });
  writeFileSync(localPath, 'third');
  expect(await edits.api.editInPlaceResume({ sessionId: id })).toMatchObject({ code: 'IDENTITY_MISMATCH' });
  expect(await edits.api.editInPlaceStop({ sessionId: id, mode: 'upload-first' })).toMatchObject({
    code: 'IDENTITY_MISMATCH',
  });
  expect(await objects()).toEqual({ 'list.md': 'first' });
  // Looks at the keys that signed the requests: neither the resume nor the stop may have sent
  // anything with the other sign-in.
  expect(aws.requests().filter(({ accessKeyId }) => accessKeyId === 'other')).toEqual([]);

  edits.signIn(aws.credentials);
  expect(await edits.api.editInPlaceResume({ sessionId: id })).toMatchObject({ success: true });
  // The resumed save sends the file as it is now. `third` was written during the pause, when
  // nothing watched the file.
  await expect.poll(objects, patience).toEqual({ 'list.md': 'third' });
});

test('a stop loses nothing that is not in the bucket, unless the user wants it', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  await put('note.md', 'first');
  const list = await edits.open('list.md');
  const stop = (sessionId: string, mode?: 'upload-first' | 'discard') =>
    edits.api.editInPlaceStop({ sessionId, mode });
  // Nobody has noticed this save yet.
  writeFileSync(list.localPath, 'second');
  // The stop must look at the file itself, as the watcher may not have reported the write. Without
  // a mode it refuses and leaves the session in place, so the next call can still upload.
  expect(await stop(list.id)).toMatchObject({ success: false, code: 'PENDING_CHANGES' });
  expect(await stop(list.id, 'upload-first')).toEqual({ success: true });
  expect(existsSync(dirname(list.localPath))).toBe(false);

  const note = await edits.open('note.md');
  const held = Promise.withResolvers<void>();
  aws.fault({ operation: 'PutObject', key: 'note.md' }, { delay: held.promise });
  writeFileSync(note.localPath, 'second');
  await expect.poll(() => statusOf(edits), patience).toBe('uploading');
  expect(await stop(note.id, 'discard')).toEqual({ success: true });
  // The held request is let go after the session has ended. `note.md` must still be `first`
  // afterwards, so the stop has to have aborted the upload.
  held.resolve();
  expect(existsSync(dirname(note.localPath))).toBe(false);
  expect(await objects()).toEqual({ 'list.md': 'second', 'note.md': 'first' });
});

test('a program that ends keeps what is not in the bucket or still open, and the next one finds it', async () => {
  const home = temporaryFolder();
  await put('open.md', 'first');
  await put('saved.md', 'first');
  await put('idle.md', 'first');
  const folders: string[] = [];
  // The block ends the first `TestEdits` before a second one starts on the same `home`, as two
  // runs of the program would follow each other.
  {
    using edits = new TestEdits(aws.credentials, undefined, home);
    const open = await edits.open('open.md');
    const reader = spawn('tail', ['-f', open.localPath]);
    // The first output proves that `tail` has opened the file; before that, the copy could pass
    // for one that nobody uses.
    await once(reader.stdout, 'data');
    const saved = await edits.open('saved.md');
    const idle = await edits.open('idle.md');
    folders.push(...[open, saved, idle].map(({ localPath }) => dirname(localPath)));
    writeFileSync(saved.localPath, 'second');
    expect(edits.work.describeWork()).toMatchObject([{ phrase: expect.stringContaining('(saved.md)') }]);
    await edits.work.suspend();
    // The reader ends after `suspend`, because the file must still be open while it is decided
    // which folders to keep.
    reader.kill();
  }
  // In the order open, saved, idle: one copy is held by a program, one has an unsaved change, and
  // the last has neither, so its folder goes.
  expect(folders.map((folder) => existsSync(folder))).toEqual([true, true, false]);

  using edits = new TestEdits(aws.credentials, undefined, home);
  await edits.work.resume({ authMode: 'accessKey', credentials: {} as never, email: null }, () => true);
  const { sessions } = await edits.api.editInPlaceList();
  expect(sessions).toMatchObject([
    { fileName: 'open.md', status: 'paused', pausedBy: 'restart', pendingChange: false },
    { fileName: 'saved.md', status: 'paused', pausedBy: 'restart', pendingChange: true },
  ]);
  expect(await edits.api.editInPlaceResume({ sessionId: sessions[1]!.id })).toMatchObject({ success: true });
  await expect.poll(() => edits.told, patience).toContain('uploaded');
  expect(await objects()).toMatchObject({ 'saved.md': 'second' });
});

test('a large save that goes on after a restart keeps what others have set meanwhile', async () => {
  const home = temporaryFolder();
  await put('list.md', 'first', { Tagging: 'topic=sea' });
  const place = { Bucket: 'photos', Key: 'list.md' };
  const text = 'x'.repeat(12 * 1024 ** 2);
  {
    using edits = new TestEdits(aws.credentials, undefined, home);
    const { localPath } = await edits.open('list.md');
    // One part gets through and the following ones hang for 60 seconds, which leaves the upload
    // half done when the program is suspended.
    aws.fault({ operation: 'UploadPart' }, { after: 1, delay: 60_000 });
    writeFileSync(localPath, text);
    await expect.poll(() => aws.requests('UploadPart').length, patience).toBeGreaterThan(1);
    await edits.work.suspend();
  }
  // Takes the delay away, or the parts sent after the restart would hang as well.
  aws.reset();
  const TagSet = [{ Key: 'topic', Value: 'land' }];
  // S3 takes the tags of a multipart upload when it is created, which was before this change.
  // Completing the old upload alone would bring back `sea`, so the resumed save has to mind the
  // tags set since.
  await aws.client().send(new PutObjectTaggingCommand({ ...place, Tagging: { TagSet } }));

  using edits = new TestEdits(aws.credentials, undefined, home);
  const { id } = await edits.now();
  expect(await edits.api.editInPlaceResume({ sessionId: id })).toMatchObject({ success: true });
  await expect.poll(() => edits.told, patience).toContain('uploaded');
  expect(await objects()).toEqual({ 'list.md': text });
  expect((await aws.client().send(new GetObjectTaggingCommand(place))).TagSet).toEqual(TagSet);
});
