/*
 * Runs uploads from the web end to end, from a local web server through the spool on disk to a
 * test S3. A test typically holds the source or an S3 request at a chosen point, acts on the
 * upload, lets go and compares the bucket, the journal row, the spools and the requests the web
 * server got. The number of those requests shows whether the source was fetched again or the spool
 * was used. Every test begins with a fresh program and web server, while the S3 side is set up
 * once. Restarting replaces the program variable, so the helpers read it only when called.
 */
import { hash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { HeadObjectCommand } from '@aws-sdk/client-s3';
import type { StartUrlUploadRequest } from '@corvane/bridge/transfers/uploads.ts';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { startWebServer, type WebServer } from '../../../../test/support/webServer.ts';
import { bucketName, TestBucket } from '../uploads/testBucket.ts';
import { TestUploads } from '../uploads/testUploads.ts';

/**
 * Positions in the question's buttons, which are Replace and Cancel in this order.
 */
const [replace, cancel] = [0, 1];
/**
 * 7 characters times 100,000 make 700,000 bytes, so half is 350,000.
 */
const film = 'frames '.repeat(100_000);
const half = film.length / 2;

const aws = await startAwsForTests({ bucket: { Bucket: bucketName } });
const bucket = new TestBucket(aws.client());
let program: TestUploads;
let web: WebServer;
beforeEach(async () => {
  program = new TestUploads({ credentials: aws.credentials });
  web = await startWebServer({ content: film, etag: '"1"', contentType: 'video/quicktime' });
});
// Disposes of whichever program the variable holds by then, also one that came from a restart.
afterEach(() => program[Symbol.asyncDispose]());

const s3Key = 'films/film.mov';
/**
 * The address as users may see it: the login and the query are each cut to an ellipsis. It fits
 * only the default url of start, which has both.
 */
const shown = () => `${web.origin.replace('//', '//…@')}/film.mov?…`;

/**
 * Puts a secret in each place that can carry one: the login, the query and a header. The first
 * test searches for all three. Fields in more win over the defaults.
 */
const start = (more: Partial<StartUrlUploadRequest> = {}) =>
  program.api.startUrlUpload({
    bucketName,
    s3Key,
    url: `${web.origin.replace('//', '//ada:pass-word@')}/film.mov?signature=query-secret`,
    headers: { 'X-Token': 'header-secret' },
    ...more,
  });
/**
 * Passes the shortened address, which is no use for fetching. A retry therefore works only from
 * what the program has stored.
 */
const retry = () => program.api.retryFileUpload({ ...program.address(s3Key), filePath: shown() });
/**
 * Waits for an exact number of ended sessions. A pause counts as an end, so a test that paused
 * before must ask for ended(2).
 */
const ended = (count = 1) => expect.poll(() => program.outcomes.length, { timeout: 30_000 }).toBe(count);
const row = () => program.journal.listTransfers()[0];
/**
 * A request for the whole file has no range and gives undefined here.
 */
const ranges = () => web.requests.map(({ headers }) => headers.range);
const spools = () => {
  const folder = join(program.userDataFolder, 'url-upload-spool');
  // What is removed goes in the background, under another name.
  return existsSync(folder) ? readdirSync(folder).filter((name) => name.endsWith('.spool')) : [];
};

const spooledBytes = () => {
  const [name] = spools();
  // Gives undefined while there is no spool, so that polling goes on until the file exists.
  return name && statSync(join(program.userDataFolder, 'url-upload-spool', name)).size;
};

/** Begins an upload whose source falls silent in the middle. */
async function startHalf(): Promise<void> {
  // Waits until 350,000 bytes are really on disk. Without that, a restart or pause right after
  // could find nothing to go on with.
  web.next.push({ holdAfter: half });
  expect(await start()).toMatchObject({ success: true });
  await expect.poll(spooledBytes).toBe(half);
}

/** What stands on disk, in one text. */
function disk(): string {
  const files = readdirSync(program.userDataFolder, { recursive: true, encoding: 'utf8' })
    .map((name) => join(program.userDataFolder, name))
    .filter((path) => statSync(path).isFile());
  // Latin-1 turns every byte into one character, so binary files can be searched for plain text as
  // well.
  return files.map((path) => readFileSync(path, 'latin1')).join('\n');
}

it('uploads a file of the web, and keeps its address to itself', async () => {
  await startHalf();
  const secrets = /query-secret|header-secret|pass-word/;
  // Looks while the fetch is held, when the upload still has to be stored. At the end its record
  // is gone, and the same check would prove less.
  expect(disk()).not.toMatch(secrets);
  web.release();
  await ended();
  expect(await bucket.objects()).toEqual({ [s3Key]: film });
  const object = await aws.client().send(new HeadObjectCommand({ Bucket: bucketName, Key: s3Key }));
  expect(object.ContentType).toBe('video/quicktime');
  expect(web.requests[0]!.headers).toMatchObject({ 'x-token': 'header-secret' });

  expect(program.outcomes).toMatchObject([{ overallSuccess: true, results: [{ s3Key, success: true }] }]);
  expect(program.journal.listTransfers()).toMatchObject([
    { status: 'completed', localPath: shown(), transferredBytes: film.length, resumable: false },
  ]);
  const told = JSON.stringify(program.pushed);
  expect(told).not.toMatch(secrets);
  expect(told).not.toContain('.spool');
  // Progress and the end of the file must name the same address, so the set of all paths shrinks
  // to one entry.
  const paths = [...program.heard('onUploadProgress'), ...program.heard('onUploadFileComplete')];
  expect(new Set(paths.map(({ filePath }) => filePath))).toEqual(new Set([shown()]));
  expect([spools(), disk().match(secrets)]).toEqual([[], null]);
});

it('tells what a file is packed with that its server only has so', async () => {
  // The server packs its answer whatever it is asked for. The body has the six bytes that
  // Content-Length promises.
  web.next.push({ raw: 'HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nContent-Length: 6\r\n\r\npacked' });
  await start({ headers: { 'Accept-Encoding': 'gzip, br' } });
  await ended();
  const object = await aws.client().send(new HeadObjectCommand({ Bucket: bucketName, Key: s3Key }));
  // The program asks for identity in place of the user's own Accept-Encoding. As the answer is
  // packed all the same, the object must carry gzip, or readers would take the packed bytes for
  // the film.
  expect([object.ContentEncoding, web.requests[0]!.headers['accept-encoding']]).toEqual(['gzip', 'identity']);
});

// Each row holds a part of the expected error and the one change that spoils a valid request. The
// long key has 1025 bytes, one more than allowed.
it.each<[string, Partial<StartUrlUploadRequest>]>([
  ['bucketName, s3Key, and url are required.', { s3Key: ' ' }],
  ['Invalid URL.', { url: 'film.mov' }],
  ['Only http and https URLs are supported.', { url: 'ftp://example.com/film.mov' }],
  ['shortened', { url: 'https://example.com/film.mov?…' }],
  ['“.” or “..”', { s3Key: 'films/../film.mov' }],
  ['longer than 1024 bytes', { s3Key: 'x'.repeat(1025) }],
  ['Invalid character in header content ["X-Token"]', { headers: { 'X-Token': 'a\nb' } }],
])('refuses what cannot work: %s', async (sentence, request) => {
  expect(await start(request)).toEqual({ success: false, error: expect.stringContaining(sentence) });
  // The refusal comes before a row is written or the web server is asked.
  expect([program.journal.listTransfers(), web.requests]).toEqual([[], []]);
});

it('stores nothing without a keyring', async () => {
  program.keyring.isOpen = false;
  const unlock = program.keyring.unlock;
  // The keyring is closed and the user declines to open it, so start has to give up.
  program.keyring.unlock = async () => false;
  const error =
    'Secure OS storage is unavailable. Unlock the system keychain before starting a resumable URL upload.';
  expect(await start()).toEqual({ success: false, error });
  expect([program.journal.listTransfers(), web.requests]).toEqual([[], []]);

  // The user is asked to open it.
  program.keyring.unlock = unlock;
  // Not awaited yet: the answer depends on the keyring, which is opened only on the next line.
  const answer = start();
  program.keyring.open();
  expect(await answer).toMatchObject({ success: true });
  await ended();
});

it('asks before it replaces an object', async () => {
  await bucket.put(s3Key, 'old');
  // The press is queued first, as the question comes up during start.
  program.presses.push(cancel);
  expect(await start()).toMatchObject({ success: false, code: 'KEPT' });
  expect(program.asked).toMatchObject([
    { message: '“film.mov” is in photos/films/ already. Replace it?', buttons: ['Replace', 'Cancel'] },
  ]);
  expect([program.journal.listTransfers(), web.requests]).toEqual([[], []]);

  program.presses.push(replace);
  expect(await start()).toMatchObject({ success: true });
  await ended();
  expect(await bucket.objects()).toEqual({ [s3Key]: film });
});

it('replaces no object that has come meanwhile, unless the user retries', async () => {
  await startHalf();
  // The object appears after start has found the place free, so only the condition sent along with
  // the upload can still protect it.
  await bucket.put(s3Key, 'of a colleague');
  web.release();
  await ended();
  const error = 'An object with this name has appeared on S3 meanwhile; nothing was overwritten.';
  expect(program.outcomes[0]!.results).toMatchObject([{ preconditionFailed: true, error }]);
  program = await program.restart();
  // The refused upload is stored as paused, so resuming must leave the object of the colleague
  // alone.
  await program.uploads.resume();
  await bucket.put('other', '');
  expect(await bucket.objects()).toEqual({ [s3Key]: 'of a colleague', other: '' });

  // The refusal has also cleared onlyIfFree in the record, which lets this retry replace the
  // object.
  expect(await retry()).toMatchObject({ success: true });
  expect(await bucket.objects()).toEqual({ [s3Key]: film, other: '' });
  // Still the one request: the retry sends the spool and does not fetch again.
  expect(web.requests).toHaveLength(1);
  expect(program.journal.listTransfers()).toMatchObject([{ status: 'completed' }]);
});

it('lets only one upload at a time go to an object', async () => {
  await startHalf();
  const error = `An upload is already in progress for ${s3Key}`;
  expect(await start()).toEqual({ success: false, error: `${error}.` });
  await program.drop([program.write('film.mov', 'local')], 'films/');
  // The first end is that of the dropped local file, since the fetch from the web is still held.
  await ended();
  expect(program.outcomes[0]!.results).toMatchObject([{ success: false, error }]);
  web.release();
  await ended(2);
  expect(await bucket.objects()).toEqual({ [s3Key]: film });
});

it('goes on where it stopped after a restart, but leaves a pause to the user', async () => {
  await startHalf();
  program = await program.restart();
  // The second answer is held as well, so that there is a running fetch to pause.
  web.next.push({ holdAfter: half / 2 });
  program.keyring.isOpen = false;
  // Both ways to resume are called at once, and the ranges below show that they lead to a single
  // new request.
  await Promise.all([program.uploads.resume(), program.api.resumePendingUploads()]);
  // The user is asked to, and nothing waits for that.
  program.keyring.open();
  // A first digit from 1 to 9 rules out bytes=0-, which would be a fetch from the start.
  await expect.poll(ranges).toEqual([undefined, expect.stringMatching(/^bytes=[1-9]/)]);
  await expect.poll(() => row()?.status).toBe('active');
  await web.held();
  expect(await program.api.pauseUpload(program.address(s3Key))).toEqual({ success: true });
  await ended();
  expect(row()).toMatchObject({ status: 'interrupted', resumable: true, error: 'Upload paused by user' });

  await program.uploads.resume();
  await bucket.put('other', '');
  // Resuming has not touched the paused upload; a third request comes only with the retry.
  expect(web.requests).toHaveLength(2);
  expect(await retry()).toMatchObject({ success: true });
  expect(web.requests[2]!.headers.range).toMatch(/^bytes=[1-9]/);
  expect(await bucket.objects()).toEqual({ [s3Key]: film, other: '' });
  // Three runs share one row, because its id depends on the record and not on the run.
  expect(program.journal.listTransfers()).toHaveLength(1);
});

it('does not send again what has arrived before the program ended', async () => {
  const letGo = Promise.withResolvers<void>();
  // Holds the answer of S3, so that the program ends without learning what became of its upload.
  aws.fault('PutObject', { delay: letGo.promise });
  await start();
  await expect.poll(() => aws.requests('PutObject').length).toBe(1);
  // The restart begins while the request is still held and is awaited only after it has been let
  // go.
  const restarted = program.restart();
  letGo.resolve();
  program = await restarted;
  aws.reset();
  // Plays the part of the upload that did arrive: the object carries the digest of the film, by
  // which the program knows it as its own.
  const Metadata = { 'mirelo-source-sha256': hash('sha256', film) };
  await bucket.put(s3Key, film, { Metadata });
  // Clears the test's own put, so that the PutObject requests counted below are the program's.
  aws.reset();
  await program.uploads.resume();
  await ended();
  expect(program.outcomes).toMatchObject([{ overallSuccess: true }]);
  expect([aws.requests('PutObject'), web.requests.length, spools()]).toEqual([[], 1, []]);
  expect(row()).toMatchObject({ status: 'completed', resumable: false });
});

it('sends nothing while S3 does not tell whether it has arrived, until the user asks for it', async () => {
  aws.fault('PutObject', { status: 403, code: 'AccessDenied' });
  await start();
  await ended();
  expect(row()).toMatchObject({ status: 'failed', resumable: true });
  program = await program.restart();
  aws.reset();
  // With HeadObject refused, nobody can say whether the object is there. A resumed run then ends
  // as paused instead of risking a second upload.
  aws.fault('HeadObject', { status: 403, code: 'AccessDenied' });
  await program.uploads.resume();
  await ended();
  expect(row()).toMatchObject({ status: 'interrupted', resumable: true });
  expect(await bucket.objects()).toEqual({});
  // HeadObject is still refused here. The retry goes through because the user has asked for it.
  expect(await retry()).toMatchObject({ success: true });
  expect([await bucket.objects(), web.requests.length]).toEqual([{ [s3Key]: film }, 1]);
});

it('pauses and cancels also what is being sent', async () => {
  // 6 MiB is enough to be sent in several parts, which allows stopping between the first and the
  // second.
  const large = 'x'.repeat(6 * 1024 ** 2);
  web.file.content = large;
  const second = { operation: 'UploadPart', query: { partNumber: '2' } };
  const partsThere = () => aws.requests({ operation: 'UploadPart', status: 200 }).length;
  const letGo = Promise.withResolvers<void>();
  // Holds part 2 twice, once for the first run and once for the retry.
  aws.fault(second, { times: 2, delay: letGo.promise });
  await start();
  await expect.poll(partsThere).toBe(1);
  expect(await program.api.pauseUpload(program.address(s3Key))).toEqual({ success: true });
  await ended();
  expect(row()).toMatchObject({ status: 'interrupted', resumable: true });
  await program.uploads.resume();

  // A retry settles only when its upload ends, so it is kept aside and canceled while it runs.
  const retried = retry();
  await expect.poll(() => aws.requests(second).length).toBe(2);
  expect(await program.api.cancelUpload(program.address(s3Key))).toEqual({ success: true });
  expect(await retried).toMatchObject({ manuallyCanceled: true });
  letGo.resolve();
  // One accepted part, one multipart upload and one fetch over both runs: the retry went on with
  // the parts already there.
  expect([partsThere(), aws.requests('CreateMultipartUpload').length, web.requests.length]).toEqual([
    1, 1, 1,
  ]);
  // Canceling also removes the unfinished multipart upload and the spool.
  expect([await bucket.objects(), await bucket.unfinished(), spools()]).toEqual([{}, [], []]);
  expect(row()?.status).toBe('canceled');
});

it('needs the link again when its server refuses it, and goes on with a fresh one', async () => {
  await startHalf();
  await program.api.pauseUpload(program.address(s3Key));
  // The server turns the stored link down, which marks the record as needing a new one.
  web.next.push({ status: 403, text: '<Message>Request has expired</Message>' });
  expect(await retry()).toMatchObject({ success: false, error: expect.stringContaining('expired') });
  expect(row()).toMatchObject({ status: 'failed', resumable: false });
  expect(await retry()).toMatchObject({ code: 'LINK_NEEDED' });
  // The last retry was answered without asking the server; the two requests are the first fetch
  // and the refused one.
  expect(web.requests).toHaveLength(2);

  expect(await start({ url: `${web.origin}/film.mov?signature=fresh` })).toMatchObject({ success: true });
  await expect.poll(() => row()?.status).toBe('completed');
  // The fresh link leads to the same file, so the fetch goes on behind the bytes of the old one.
  expect(web.requests[2]!.headers.range).toMatch(/^bytes=[1-9]/);
  expect(await bucket.objects()).toEqual({ [s3Key]: film });
  // A completed upload has no stored record left, so there is no link to retry with.
  expect(await retry()).toMatchObject({ code: 'LINK_NEEDED' });
});

it('joins no two files that only have their time in common', async () => {
  // Replaces the whole file, which drops the etag and leaves only the time to compare.
  web.file = { content: film, lastModified: 'Thu, 01 Jan 2026 00:00:00 GMT' };
  await startHalf();
  await program.api.pauseUpload(program.address(s3Key));
  // 800,000 bytes of other content under the same time. Joined to the 350,000 old bytes it would
  // give a broken object.
  web.file.content = 'another '.repeat(100_000);
  await start({ url: `${web.origin}/film.mov?id=2` });
  await ended(2);
  expect(await bucket.objects()).toEqual({ [s3Key]: web.file.content });
});

it('throws away what has come of a source that is refused, also on a full disk', async () => {
  await startHalf();
  await program.api.pauseUpload(program.address(s3Key));
  web.next.push({ status: 404 });
  await retry();
  // A 404 fails the upload but keeps its spool; only canceling throws it away.
  expect([row()?.status, spools().length]).toEqual(['failed', 1]);
  const { encrypt } = program.keyring;
  // Makes storing fail the way a full disk would.
  program.keyring.encrypt = () => {
    throw new Error('The disk is full.');
  };
  const failed = { success: false, error: 'The disk is full.' };
  expect(await program.api.cancelUpload(program.address(s3Key))).toEqual(failed);
  // The bytes are gone although the cancel reports a failure, so a full disk gets its space back.
  expect(spools()).toEqual([]);
  program.keyring.encrypt = encrypt;
  // Once storing works again, a second cancel finishes the job and marks the row.
  expect(await program.api.cancelUpload(program.address(s3Key))).toEqual({ success: true });
  expect([row()?.status, spools()]).toEqual(['canceled', []]);
});

it("ends the signed-in user's uploads with the sign-out, and nobody else's", async () => {
  await startHalf();
  program.signIn('bob');
  expect(await program.uploads.stop()).toEqual({ success: true });
  // The sign-out of the second user leaves the spool of the first in place.
  expect(spools()).toHaveLength(1);
  // The fetch may run to its end, but the owner is checked again before sending. As someone else
  // is signed in, the upload is paused.
  web.release();
  await ended();
  expect(program.outcomes[0]!.results).toMatchObject([
    { paused: true, error: 'This belongs to “ada” at Amazon S3. Sign in there to go on with it.' },
  ]);
  await program.uploads.resume();
  expect(await bucket.objects()).toEqual({});

  program.signIn('ada');
  await program.uploads.resume();
  await ended(2);
  // The film was complete in the spool, so its owner's resume sends it without another fetch.
  expect([await bucket.objects(), web.requests.length]).toEqual([{ [s3Key]: film }, 1]);

  await bucket.put(s3Key, 'new');
  // The object exists by now, so the next start asks first and needs this press.
  program.presses.push(replace);
  await startHalf();
  await program.api.pauseUpload(program.address(s3Key));
  web.next.push({ holdAfter: half });
  expect(await start({ s3Key: 'running' })).toMatchObject({ success: true });
  await expect.poll(spools).toHaveLength(2);
  // Now both uploads, one paused and one being fetched, belong to the signed-in user, and the
  // sign-out cancels both.
  expect(await program.uploads.stop()).toEqual({ success: true });
  expect([program.uploads.isActive(), spools()]).toEqual([false, []]);
  const statuses = program.journal.listTransfers().map(({ status }) => status);
  // The row completed earlier keeps its status.
  expect(statuses).toEqual(['canceled', 'canceled', 'completed']);
});

// Each row names the act, performs it between the restart and the resume, and lists the objects
// that must be there afterwards.
it.each<[string, () => Promise<unknown>, Record<string, string>]>([
  ['the user cancels it', () => program.api.cancelUpload(program.address(s3Key)), {}],
  [
    'the user cancels it before he opens the keyring',
    async () => {
      // The cancel is given while the record cannot be unlocked yet, and must still hold once the
      // keyring opens.
      program.keyring.isOpen = false;
      await program.api.cancelUpload(program.address(s3Key));
      program.keyring.open();
    },
    {},
  ],
  [
    'another file goes to its place',
    async () => {
      // The local file goes to the same key, so the interrupted upload must give way and not
      // replace it later.
      await program.drop([program.write('film.mov', 'local')], 'films/');
      await ended();
    },
    { [s3Key]: 'local' },
  ],
])('does not go on with an interrupted upload after %s', async (_, act, objects) => {
  await startHalf();
  program = await program.restart();
  await act();
  await program.uploads.resume();
  await expect.poll(spools).toEqual([]);
  // One request in all, from before the restart: the source was not asked again.
  expect([await bucket.objects(), web.requests.length]).toEqual([objects, 1]);
});
