/*
 * Checks what becomes of a local save when others have changed or deleted the object in the
 * meantime. The tests share one server and bucket, started once when the module loads.
 * makeConflict brings a session to the point where the user has to choose; the test then sends a
 * choice and compares the bucket, the local file and the session's status. Further tests use
 * faults of the server to let others write in the middle of a save, or to lose its answer.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import type { EditConflictChoice } from '@corvane/bridge/edit-in-place/requests.ts';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestEdits } from './testEdits.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { head, objects, places, put, remove } = testBucket(aws);
const patience = { timeout: 15_000 };

/** Opens a list and saves "mine" in it, after others have done something else to the object. */
async function makeConflict(edits: TestEdits, others: () => Promise<unknown>) {
  // The order makes the conflict: the session has to open "first" before the others act, and
  // "mine" must be saved after that. If the others came before the opening, the session would
  // simply start from their version. The unusual content type lets later checks tell whether it
  // was kept.
  await put('list.md', 'first', { ContentType: 'text/x-notes' });
  const session = await edits.open('list.md');
  await others();
  writeFileSync(session.localPath, 'mine');
  await expect.poll(async () => (await edits.now()).status, patience).toBe('conflict');
  const resolve = (choice: EditConflictChoice) =>
    edits.api.editInPlaceResolveConflict({ sessionId: session.id, choice });
  return { ...session, resolve };
}

/**
 * The name holds a time, so only its shape can be checked: eight digits, T, six digits and Z, put
 * before the extension.
 */
const copy = expect.stringMatching(/^list \(edited \d{8}T\d{6}Z\)\.md$/);

test.for(places)('nothing of others is overwritten at %s until the user says so', async ([, endpoint]) => {
  using edits = new TestEdits(aws.credentials, endpoint);
  const { resolve } = await makeConflict(edits, () => put('list.md', 'theirs'));
  expect(await objects()).toEqual({ 'list.md': 'theirs' });
  // The size is that of "theirs", 6 bytes, and not that of "first" or "mine".
  expect((await edits.now()).conflict).toMatchObject({ remoteSize: 6 });

  // They go on while the user decides.
  await put('list.md', 'theirs again');
  // The conflict on record is about "theirs", but the bucket now holds "theirs again", so the
  // first answer is refused. That refusal brings the newer revision to the user's notice, and the
  // same choice then succeeds.
  expect(await resolve('overwrite')).toMatchObject({ success: false, code: 'CONFLICT' });
  expect(await objects()).toEqual({ 'list.md': 'theirs again' });
  expect(await resolve('overwrite')).toMatchObject({ success: true });
  expect(await objects()).toEqual({ 'list.md': 'mine' });
});

test('who clicks twice overwrites only what they have seen', async () => {
  using edits = new TestEdits(aws.credentials);
  const { resolve } = await makeConflict(edits, () => put('list.md', 'theirs'));
  await put('list.md', 'theirs again');
  // Both choices are sent before either is answered. The session notes which conflict was seen
  // before it queues a choice, so the second does not profit from what the first finds out. If it
  // were noted only when its turn comes, the second would overwrite "theirs again".
  const replies = await Promise.all([resolve('overwrite'), resolve('overwrite')]);
  expect(replies).toMatchObject([{ code: 'CONFLICT' }, { code: 'CONFLICT' }]);
  expect(await objects()).toEqual({ 'list.md': 'theirs again' });
});

test('who clicks twice gives up only what they had saved before', async () => {
  using edits = new TestEdits(aws.credentials);
  const { resolve, localPath } = await makeConflict(edits, () => put('list.md', 'theirs'));
  // The program saves while their version is being fetched. The fault strikes once, yet the second
  // choice has to fail too: it was made when the file held the 4 bytes of "mine", not the 10 of
  // "mine again".
  aws.fault('GetObject', { times: 1, meanwhile: () => writeFileSync(localPath, 'mine again') });
  const replies = await Promise.all([resolve('keep-theirs'), resolve('keep-theirs')]);
  expect(replies).toMatchObject([{ code: 'DOWNLOAD_FAILED' }, { code: 'DOWNLOAD_FAILED' }]);
  expect(readFileSync(localPath, 'utf8')).toBe('mine again');
});

test('who keeps theirs has it in the local file, and goes on from there', async () => {
  using edits = new TestEdits(aws.credentials);
  const { resolve, localPath } = await makeConflict(edits, () => put('list.md', 'theirs'));
  expect(await resolve('keep-theirs')).toMatchObject({ success: true, session: { status: 'watching' } });
  expect(readFileSync(localPath, 'utf8')).toBe('theirs');
  writeFileSync(localPath, 'theirs and mine');
  // The whole list is compared, so it also shows that replacing the local file is not taken for a
  // save: "uploading" comes once, for the text written afterwards.
  await expect
    .poll(() => edits.told, patience)
    .toEqual([
      'started',
      'conflict',
      'resolved: Replaced your local copy with the version on S3.',
      'uploading',
      'uploaded',
    ]);
  expect(await objects()).toEqual({ 'list.md': 'theirs and mine' });
});

test.for(places)('a copy at %s gets all further saves', async ([, endpoint]) => {
  using edits = new TestEdits(aws.credentials, endpoint);
  const { resolve, localPath } = await makeConflict(edits, () => put('list.md', 'theirs'));
  expect(await resolve('save-copy')).toMatchObject({ success: true });
  const { key } = await edits.now();
  expect(key).toEqual(copy);
  // The others' put names no content type, so this one comes from what the session remembers of
  // the object it opened.
  expect(await head(key)).toMatchObject({ ContentType: 'text/x-notes' });
  writeFileSync(localPath, 'mine again');
  await expect.poll(objects, patience).toEqual({ 'list.md': 'theirs', [key]: 'mine again' });
});

test('an object that was deleted can be written again, but not fetched', async () => {
  using edits = new TestEdits(aws.credentials);
  const { resolve, localPath } = await makeConflict(edits, () => remove('list.md'));
  // A null ETag tells a deleted object from a changed one.
  expect((await edits.now()).conflict).toMatchObject({ remoteEtag: null });
  expect(await resolve('keep-theirs')).toMatchObject({ success: false, code: 'DOWNLOAD_FAILED' });
  expect(readFileSync(localPath, 'utf8')).toBe('mine');
  expect(await resolve('overwrite')).toMatchObject({ success: true });
  expect(await objects()).toEqual({ 'list.md': 'mine' });
  expect(await head('list.md')).toMatchObject({ ContentType: 'text/x-notes' });
});

test('what others write between the look and the save is not overwritten', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  // The others write while the save is already on its way, so a look at the object before sending
  // cannot notice them.
  aws.fault(
    { operation: 'PutObject', key: 'list.md' },
    { times: 1, meanwhile: () => put('list.md', 'theirs') },
  );
  writeFileSync(localPath, 'mine');
  await expect.poll(async () => (await edits.now()).status, patience).toBe('conflict');
  expect(await objects()).toEqual({ 'list.md': 'theirs' });
});

test('a server that minds no conditions keeps what others write between two tries', async () => {
  using edits = new TestEdits(aws.credentials, aws.endpoint);
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  const isSave = { operation: 'PutObject', key: 'list.md' };
  const meanwhile = () => put('list.md', 'theirs');
  // Three tries fail with 503 while others write. After that the server ignores conditions, so one
  // more blind try would replace "theirs". The conflict can only be found by looking at the object
  // again between the tries.
  aws.fault(isSave, { times: 3, status: 503, code: 'SlowDown', meanwhile });
  aws.fault(isSave, { ignoreConditions: true });
  writeFileSync(localPath, 'mine');
  await expect.poll(async () => (await edits.now()).status, patience).toBe('conflict');
  expect(await objects()).toEqual({ 'list.md': 'theirs' });
});

test.for([
  ['small', 10],
  ['large', 9 * 1024 ** 2],
] as const)('a %s save whose answer is lost has arrived, and makes no conflict', async ([, size]) => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  // The 1000 only tells the two cases apart: 10 bytes go in one request, 9 MiB (9,437,184 bytes)
  // in parts, where the last request makes the object.
  const operation = size > 1000 ? 'CompleteMultipartUpload' : 'PutObject';
  aws.fault({ operation, key: 'list.md' }, { times: 1, cutReplyAfter: 0 });
  writeFileSync(localPath, 'x'.repeat(size));
  await expect.poll(() => edits.told, patience).toEqual(['started', 'uploading', 'uploaded']);
  expect(await edits.now()).toMatchObject({ status: 'watching', pendingChange: false, uploadCount: 1 });
  // A further save goes through only if the session has learned the revision that the unanswered
  // one made; otherwise it would take its own save for that of others.
  writeFileSync(localPath, 'last');
  await expect.poll(objects, patience).toEqual({ 'list.md': 'last' });
});
