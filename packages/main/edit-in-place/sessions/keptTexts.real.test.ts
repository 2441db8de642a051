/*
 * Takes whole edit sessions through moments at which a user's text could get lost: a stop, a
 * change of sign-in, a restart or a full disk. Each test opens an object, writes to its local
 * copy, and then compares the session's state and the bucket. The server is shared, while each
 * `TestEdits` ends with the block that declares it. The tests about a restart therefore open two
 * of them, one after the other, over the same home folder.
 */
import { execFileSync } from 'node:child_process';
import { appendFileSync, copyFileSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { describe, expect, test } from 'vitest';
import type { AwsRequest } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { canMakeExt4Drives, Ext4Drive } from '../../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { storesIn } from '../../testing/testStores.ts';
import type { EditRecord } from './editRecords.ts';
import { lookOf } from './fileWatch.ts';
import { TestEdits } from './testEdits.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, put } = testBucket(aws);
const patience = { timeout: 15_000 };
const others = { accessKeyId: 'other', secretAccessKey: 'other' };

async function signInAgain(edits: TestEdits): Promise<void> {
  edits.signOut();
  edits.signIn(aws.credentials);
  await edits.work.resume({ authMode: 'accessKey', credentials: {} as never, email: null }, () => true);
}

test.for<[what: string, act: (edits: TestEdits, sessionId: string) => Promise<unknown>]>([
  ['opened again', (edits) => edits.open('list.md')],
  ['stopped', (edits, sessionId) => edits.api.editInPlaceStop({ sessionId })],
  ['looked after at a sign-in', (edits) => signInAgain(edits)],
])('a text is not lost that an editor saves while its object is %s', async ([, act]) => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { id, localPath } = await edits.open('list.md');
  // Some make a backup first, and then the file anew.
  renameSync(localPath, `${localPath}~`);
  // Started but not awaited, so that it runs into the gap between the backup and the new file.
  const acted = act(edits, id);
  // Each look waits for the file system and so lets the action go on meanwhile. It also proves
  // that the file is still missing, and that nobody has put the old text back.
  for (let looks = 0; looks < 10; looks++) expect(await lookOf(localPath)).toBeUndefined();
  writeFileSync(localPath, 'second');
  await acted;
  // The same id shows that the session was kept and not replaced by a new one, even where the
  // object was opened again.
  expect(await edits.now()).toMatchObject({ id });
  await edits.api.editInPlaceResume({ sessionId: id });
  await expect.poll(objects, patience).toEqual({ 'list.md': 'second' });
});

test('a save that keeps the size and the time of its file is sent, and a file that was only touched is not', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('song.mp3', 'first');
  const { id, localPath } = await edits.open('song.mp3');
  // The hash of the first text has to be known before the file changes, as later only the contents
  // can tell a real save from a touch.
  await expect.poll(async () => (await edits.now()).synced).toHaveProperty('sha256');
  const before = join(edits.home, 'before');
  const takeTime = (from: string, to: string) => execFileSync('touch', ['-r', from, to]);
  copyFileSync(localPath, before);
  takeTime(localPath, before);
  writeFileSync(localPath, 'third');
  // "first" and "third" have five bytes each, and the modification time is set back to the old
  // one. What still differs is the change time, which no program can set back this way, and the
  // hash.
  takeTime(before, localPath);
  await expect.poll(objects, patience).toEqual({ 'song.mp3': 'third' });
  await expect.poll(async () => (await edits.now()).status).toBe('watching');
  // Touching changes nothing but the change time now. The stop has to find the text equal to the
  // one sent, so that it succeeds and the single upload stays the only one.
  takeTime(before, localPath);
  expect(await edits.api.editInPlaceStop({ sessionId: id })).toEqual({ success: true });
  expect(aws.requests('PutObject')).toHaveLength(1);
});

test('who goes back to the text in the bucket after a failed save has nothing left to send', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { localPath } = await edits.open('list.md');
  await expect.poll(async () => (await edits.now()).synced).toHaveProperty('sha256');
  // The fault stays until `mend` is called, so the save cannot get through by a retry before the
  // error is seen.
  const mend = aws.fault('PutObject', { status: 403, code: 'AccessDenied' });
  writeFileSync(localPath, 'second');
  await expect.poll(async () => (await edits.now()).status, patience).toBe('error');
  mend();
  // The text equals the one last known to be in the bucket, so the pending change has to go away
  // along with the error.
  writeFileSync(localPath, 'first');
  await expect
    .poll(edits.now.bind(edits), patience)
    .toMatchObject({ status: 'watching', pendingChange: false });
});

test('a change of the sign-in while access rights are looked up pauses the save', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { id, localPath } = await edits.open('list.md');
  // Who may not read them looks whether everybody can read the object.
  const isUnsigned = ({ operation, accessKeyId }: AwsRequest) => operation === 'HeadObject' && !accessKeyId;
  // Holds the save in the middle of its lookup. The refused ACL request leads it to the unsigned
  // one, which gets its answer only when this promise is resolved.
  const held = Promise.withResolvers<void>();
  aws.fault('GetObjectAcl', { status: 403, code: 'AccessDenied' });
  aws.fault(isUnsigned, { times: 1, delay: held.promise });
  writeFileSync(localPath, 'second');
  // The sign-in may change only after the held request has arrived. Otherwise the save might not
  // have come that far, and the test would show something else.
  await expect.poll(() => aws.requests(isUnsigned), patience).toHaveLength(1);
  edits.signIn(others);
  held.resolve();
  // This waits for what runs.
  expect(await edits.api.editInPlaceResume({ sessionId: id })).toMatchObject({ code: 'IDENTITY_MISMATCH' });
  // The text is still noted as pending, so the right sign-in can send it later.
  expect(await edits.now()).toMatchObject({ status: 'paused', pendingChange: true });
  edits.signIn(aws.credentials);
  expect(await edits.api.editInPlaceResume({ sessionId: id })).toMatchObject({ success: true });
  await expect.poll(objects, patience).toEqual({ 'list.md': 'second' });
});

test('a session that rests goes on resting when the sign-in changes while it is stopped', async () => {
  using edits = new TestEdits(aws.credentials);
  await put('list.md', 'first');
  const { id, localPath } = await edits.open('list.md');
  // Going to another identity and back puts the session to rest. The text written next therefore
  // waits until somebody asks for it, here by way of the stop.
  edits.signIn(others);
  edits.signIn(aws.credentials);
  writeFileSync(localPath, 'second');
  const held = Promise.withResolvers<void>();
  // Opening the object has asked for its head already, so only a number above this one shows that
  // the stop has reached the held request.
  const seen = aws.requests('HeadObject').length;
  aws.fault('HeadObject', { times: 1, delay: held.promise });
  const stopped = edits.api.editInPlaceStop({ sessionId: id, mode: 'upload-first' });
  await expect.poll(() => aws.requests('HeadObject').length, patience).toBeGreaterThan(seen);
  edits.signIn(others);
  held.resolve();
  expect(await stopped).toMatchObject({ code: 'IDENTITY_MISMATCH' });
  // The stop has failed, so the session must still be there, with its text unsent and at rest as
  // before.
  expect(await edits.now()).toMatchObject({ status: 'paused', pendingChange: true });
});

test('a file that the user has saved beside the local copy outlives the program and the session', async () => {
  const home = temporaryFolder();
  await put('list.md', 'first');
  // Declared outside the block, as the path is needed again after the first `TestEdits` is gone.
  let other = '';
  {
    using edits = new TestEdits(aws.credentials, undefined, home);
    other = join(dirname((await edits.open('list.md')).localPath), 'new list.md');
    writeFileSync(other, 'mine');
    // Comes before the block ends, so that the second `TestEdits` finds the session in the same
    // home folder.
    await edits.work.suspend();
  }
  using edits = new TestEdits(aws.credentials, undefined, home);
  const { id } = await edits.now();
  expect(await edits.api.editInPlaceStop({ sessionId: id })).toEqual({ success: true, leftoverPath: other });
  expect(edits.told).toEqual([expect.stringContaining(other)]);
  // The stop removes the local copy `list.md` but leaves the folder, as a file that the session
  // did not make is in it.
  expect(readdirSync(dirname(other))).toEqual(['new list.md']);
});

// The changes are put into the stored record between two runs, which leaves a record that
// disagrees with the newer text on the disk.
test.for<[when: string, changes: Partial<EditRecord>]>([
  ['after its session had ended', { endedAt: 1 }],
  ['after a full disk had kept the program from noting that it was open', { status: 'downloading' }],
])('a text that was saved %s is not thrown away', async ([, changes]) => {
  const home = temporaryFolder();
  await put('list.md', 'first');
  {
    using edits = new TestEdits(aws.credentials, undefined, home);
    const { localPath } = await edits.open('list.md');
    writeFileSync(localPath, 'second');
    await edits.work.suspend();
  }
  const records = storesIn(home).records<EditRecord>('edit-in-place');
  // Done while no `TestEdits` is open, so no running session can write its own record over this
  // one.
  records.save(records.list().map((record) => ({ ...record, ...changes })));

  using edits = new TestEdits(aws.credentials, undefined, home);
  // The text is kept but not sent by itself: the session comes back paused, and only the resume
  // below uploads it.
  await expect.poll(() => edits.now()).toMatchObject({ status: 'paused', pendingChange: true });
  const { id, localPath } = await edits.now();
  expect(readFileSync(localPath, 'utf8')).toBe('second');
  expect(await edits.api.editInPlaceResume({ sessionId: id })).toMatchObject({ success: true });
  await expect.poll(objects, patience).toEqual({ 'list.md': 'second' });
});

/** Saves as programs do: first the old text goes, then the new one comes, in pieces of that size. */
function saveInPieces(path: string, text: string, size: number): void {
  // Emptying comes first, so when a later piece fails, the old text is lost already and the file
  // holds just the beginning of the new one, or nothing.
  writeFileSync(path, '');
  for (let place = 0; place < text.length; place += size)
    appendFileSync(path, text.slice(place, place + size));
}

describe.runIf(canMakeExt4Drives)(
  'a text that a full disk has cut off does not replace the whole one',
  () => {
    // These are 26,000 bytes, against 22,000 for the text in the bucket. The room that the emptied
    // file gives back is therefore too small for it.
    const text = 'second lines\n'.repeat(2000);

    // A size of the whole text makes one single append. With 4096 there are seven, so some pieces
    // may be on the disk before one fails.
    test.for([
      ['is retried', text.length, false],
      ['finds room again a moment later', text.length, true],
      ['finds room again when a part was written', 4096, true],
    ] as const)('when its save %s', async ([, size, isShort]) => {
      // Declared before the sessions, as `using` lets go in reverse order: they have to end before
      // their drive does.
      using drive = new Ext4Drive(temporaryFolder(), 16);
      using edits = new TestEdits(aws.credentials, undefined, drive.path);
      await put('list.md', 'first line\n'.repeat(2000));
      const { id, localPath } = await edits.open('list.md');
      const makeRoom = drive.fill();
      expect(() => saveInPieces(localPath, text, size)).toThrow('ENOSPC');
      // Nothing is awaited between filling the drive and this line, so in the short cases no new
      // look can begin while the disk is full. The save has to be refused all the same.
      if (isShort) makeRoom();
      const isRefused = () => edits.told.filter((each) => each.includes('may be cut off')).length;
      await expect.poll(isRefused, patience).toBe(1);
      if (!isShort) makeRoom();
      expect(await edits.api.editInPlaceResume({ sessionId: id })).toMatchObject({ success: true });
      // There is room now and the resume is accepted, but the file still holds the cut text. A
      // second refusal has to follow, and no upload.
      await expect.poll(isRefused, patience).toBe(2);
      expect(aws.requests('PutObject')).toEqual([]);
      // Only a new and complete save makes the file fit to be sent.
      saveInPieces(localPath, text, size);
      await expect.poll(objects, patience).toEqual({ 'list.md': text });
    });
  },
);
