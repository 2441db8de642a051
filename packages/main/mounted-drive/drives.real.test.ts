/*
 * Mounts real drives on an S3 server for tests and compares the two sides: the folder on this
 * computer, used through plain file calls, and the objects in the bucket, read past the drive.
 * Most tests wait with `untilNoted` before they kill, unmount or cut something off, so that the
 * files written are known to the cache by then. Several compare the whole bucket, so nothing of an
 * earlier test may be left in it.
 */
import { execFile, execFileSync } from 'node:child_process';
// The server answers in this thread, which must not wait for a drive.
import { mkdir, open, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { GetObjectCommand, ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import { listFolder, readDetails } from '@corvane/shell/dialogs/listFolder.ts';
import { expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { makeCertificate } from '../../../test/support/certificates.ts';
import { canMakeExt4Drives, Ext4Drive } from '../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { passOnTo, startTlsServer } from '../../../test/support/tlsServers.ts';
import { isAlive } from './drives/mountTable.ts';
import { TestDrives } from './testDrives.ts';

/**
 * Leaves the thread free while a program runs, so the server can go on answering.
 */
const run = promisify(execFile);
const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });

/**
 * A `home` of an earlier program lets this one find what that one left. The program is ended after
 * a failed test too.
 */
function startProgram(home?: string): TestDrives {
  const program = new TestDrives(aws.credentials, aws.endpoint, home);
  onTestFinished(() => program.end());
  return program;
}

/**
 * Writes straight to the bucket, as another client would, so no drive is told of it.
 */
const put = (Key: string, Body: string) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key, Body }));

/** What the bucket holds, by key. */
async function contents(): Promise<Record<string, string>> {
  // An empty bucket answers without `Contents`, which gives an empty record. One page of the
  // listing is read, enough for the few objects here.
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: 'photos' }));
  const entries = Contents.map(async ({ Key }) => {
    const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: 'photos', Key }));
    return [Key, await Body!.transformToString()];
  });
  return Object.fromEntries(await Promise.all(entries));
}

test('a folder of a bucket is one of this computer: what is changed there has arrived when it is unmounted', async () => {
  await put('a/old.txt', 'old');
  await put('a/gone.txt', 'gone');
  // Lies outside the mounted prefix and has to be untouched at the end.
  await put('b/other.txt', 'other');
  const program = startProgram();
  expect(await program.mount()).toMatchObject({ bucket: 'photos', prefix: 'a', readOnly: false });
  const { folder } = program;
  expect(await readFile(join(folder, 'old.txt'), 'utf8')).toBe('old');
  await mkdir(join(folder, 'sub'));
  // The full-width slash is part of the name and must reach the key unchanged, not become another
  // folder level.
  await writeFile(join(folder, 'sub', 'new ／ file.txt'), 'new');
  await rename(join(folder, 'old.txt'), join(folder, 'renamed.txt'));
  await rm(join(folder, 'gone.txt'));
  expect(await program.unmount()).toEqual({ success: true, pendingUploads: 0 });
  // What shows now is the computer's own folder beneath the drive, into which nothing may have
  // been written.
  expect(await readdir(folder)).toEqual([]);
  expect(execFileSync('mount', { encoding: 'utf8' })).not.toContain(program.home);
  expect(await contents()).toEqual({
    'a/renamed.txt': 'old',
    'a/sub/new ／ file.txt': 'new',
    'b/other.txt': 'other',
  });
  expect(await program.api.virtualDriveStatus({})).toMatchObject({ mounts: [], caches: [] });
});

test('files that a killed drive has left arrive later, but none over what a colleague has saved meanwhile', async () => {
  await Promise.all([put('a/own.txt', 'before'), put('a/shared.txt', 'before')]);
  const program = startProgram();
  await program.mount();
  const { folder } = program;
  for (const name of ['own.txt', 'shared.txt', 'new.txt']) await writeFile(join(folder, name), 'mine');
  // Stays open until the drive is killed, so the cache is left with a file that was never
  // finished.
  const cutOff = await open(join(folder, 'cut-off.bin'), 'w');
  await cutOff.write(Buffer.alloc(300_000));
  // Three, not four: `cut-off.bin` is still open.
  await program.untilNoted(3);
  process.kill(program.pid, 'SIGKILL');
  // The process that served this file is gone, so closing it has to fail.
  await expect(cutOff.close()).rejects.toThrow();
  await expect.poll(() => program.told).toHaveLength(1);
  expect(program.told[0]).toContain(
    'The virtual drive for photos/a stopped unexpectedly and was unmounted. 4 files are kept on this computer',
  );
  expect(await readdir(folder)).toEqual([]);

  // Saved after the drive died, so the bucket now holds a version that the drive never saw.
  await put('a/shared.txt', 'colleague');
  const { caches } = await program.api.virtualDriveStatus({});
  const { cacheId, unsent } = caches![0]!;
  // Sorted, so the order of the scan does not matter. Only the unfinished file has a problem
  // noted.
  expect(unsent.map(({ path, problem }) => [path, problem !== undefined]).sort()).toEqual([
    ['cut-off.bin', true],
    ['new.txt', false],
    ['own.txt', false],
    ['shared.txt', false],
  ]);
  const reply = await program.api.virtualDriveUploadPending({ cacheId, confirm: true });
  // The user's version of a file that changed meanwhile gets a name of its own next to the
  // colleague's.
  const beside = expect.stringMatching(/^a\/shared\.local-.*\.txt$/);
  // Uploaded are `own.txt`, `new.txt` and the copy of `shared.txt`; `cut-off.bin` is the one that
  // remains, which makes the whole reply unsuccessful.
  expect(reply).toMatchObject({ success: false, uploaded: 3, remaining: 1, besides: [beside] });
  const found = await contents();
  // Two plain uploads, the colleague's file and the copy beside it. The unfinished file must not
  // show up.
  expect(Object.keys(found)).toHaveLength(4);
  expect(found).toMatchObject({ 'a/own.txt': 'mine', 'a/new.txt': 'mine', 'a/shared.txt': 'colleague' });
  expect(found[(reply as { besides: string[] }).besides[0]!]).toBe('mine');

  const clear = (discardPendingUploads: boolean) =>
    program.api.virtualDriveClearCache({ cacheId, confirm: true, discardPendingUploads });
  // `confirm` alone is not enough while a file waits; giving it up has to be said separately.
  expect(await clear(false)).toMatchObject({ code: 'UPLOADS_PENDING', pendingUploads: 1 });
  expect(await clear(true)).toEqual({ success: true });
  expect(await program.api.virtualDriveStatus({})).toMatchObject({ caches: [] });
});

test('the next start cleans up a drive whose program was killed, and the next mount sends its files', async () => {
  const killed = startProgram();
  await killed.mount();
  await writeFile(join(killed.folder, 'new.txt'), 'mine');
  await killed.untilNoted(1);
  // A program that is killed leaves all as it is, and another one finds it.
  const next = startProgram(killed.home);
  await expect.poll(() => next.told).toHaveLength(1);
  expect(next.told[0]).toContain('It has been cleaned up; 1 file still needs uploading.');
  expect(await readdir(next.folder)).toEqual([]);
  await next.mount();
  // Needs no polling: the mount resolves only after the files left earlier have been sent.
  expect(await contents()).toEqual({ 'a/new.txt': 'mine' });
  expect(next.told[1]).toContain('Uploaded 1 file an earlier session of this drive had not finished.');
  expect(await readFile(join(next.folder, 'new.txt'), 'utf8')).toBe('mine');
});

test('an encrypted drive opens with both of its passwords, and what it has left is sent with no others', async () => {
  const passwords = { cryptPassword: 'correct horse', cryptSaltPassword: 'battery' };
  const program = startProgram();
  await program.mount(passwords);
  await writeFile(join(program.folder, 'secret.txt'), 'mine');
  await program.untilNoted(1);
  // Forced and without waiting, so the file stays in the cache and the bucket is still empty
  // below.
  expect(await program.unmount({ force: true, waitForUploadsMs: 0 })).toEqual({
    success: true,
    pendingUploads: 1,
  });
  expect(await contents()).toEqual({});
  const { caches } = await program.api.virtualDriveStatus({});
  const send = (given: object) =>
    program.api.virtualDriveUploadPending({ cacheId: caches![0]!.cacheId, confirm: true, ...given });
  // One missing letter in the second password leads to another cache name, so this is refused
  // before anything is sent.
  expect(await send({ ...passwords, cryptSaltPassword: 'batery' })).toMatchObject({
    error: 'Those encryption passwords are not the ones this drive used.',
  });
  expect(await send(passwords)).toMatchObject({ success: true, uploaded: 1, remaining: 0 });
  // Neither the file's name nor its content may be readable in the bucket.
  expect(JSON.stringify(await contents())).not.toMatch(/secret|mine/);
  // Reading it through a new mount shows that what was encrypted outside a drive is what a drive
  // can decrypt.
  await program.mount({ ...passwords, readOnly: true });
  expect(await readFile(join(program.folder, 'secret.txt'), 'utf8')).toBe('mine');
});

test('a drive that hangs holds up nothing else, and can be ended', async () => {
  const program = startProgram();
  await program.mount();
  const { folder, home, pid } = program;
  await writeFile(join(folder, 'new.txt'), 'mine');
  // A stopped process is still alive but answers nothing, so a call into its folder would not
  // return.
  process.kill(pid, 'SIGSTOP');
  onTestFinished(() => {
    // Signalling a process that has ended would throw, and the unmount below normally ends this
    // one.
    if (isAlive(pid)) process.kill(pid, 'SIGCONT');
  });
  // Listing the parent must name the drive's folder without looking into it.
  expect(await listFolder(home)).toMatchObject({
    state: 'listed',
    folders: expect.arrayContaining(['drive']),
  });
  // The hanging drive gets null in its place, while its neighbour still gets its details.
  expect(await readDetails(home, ['drive', 'virtual-drive-mounts.json'])).toEqual([null, expect.anything()]);
  // Node has four threads for file calls by default. If each call left one hanging in the drive,
  // the fifth would find none free.
  for (let call = 0; call < 5; call++) {
    expect(await listFolder(join(folder, 'deeper'))).toEqual({
      state: 'failed',
      reason: 'This drive does not answer.',
    });
  }
  expect(await program.api.virtualDriveStatus({})).toMatchObject({ mounted: true });
  expect(await program.mount().catch(String)).toContain('already an active virtual drive');
  expect(await program.unmount({ force: true, waitForUploadsMs: 0 })).toEqual({
    success: true,
    pendingUploads: 1,
  });
  expect(await readdir(folder)).toEqual([]);
});

test('a profile that becomes read-only changes nothing through its drives any more', async () => {
  const program = startProgram();
  await program.mount();
  program.workbench.profiles.setReadOnly('work', true);
  // The unmount follows the change by itself, with no call here to await, hence the polling.
  await expect
    .poll(() => program.told)
    .toEqual(['“work” is read-only now, so the drive for photos/a, which took changes, was unmounted.']);
  expect(await program.api.virtualDriveStatus({})).toMatchObject({ mounted: false });
});

test('no key and no password is in the list of processes or on disk', async () => {
  const program = startProgram();
  const cryptPassword = 'correct horse';
  await program.mount({ cryptPassword, cryptSaltPassword: 'battery staple' });
  await writeFile(join(program.folder, 'new.txt'), 'mine');
  const secrets = [cryptPassword, 'battery staple', aws.credentials.secretAccessKey];
  const processes = execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' });
  // Looks for the secrets as plain text and prints the names of files that hold one. The mounted
  // folder is left out, as the search is for what the program itself puts on disk.
  const { stdout: found } = await run('grep', [
    '-rlF',
    ...secrets.flatMap((text) => ['-e', text]),
    program.home,
    '--exclude-dir=drive',
  ]).catch((error) => error);
  // grep ends with code 1 when it finds nothing, which rejects the promise. The error carries
  // `stdout` too, so the expected outcome arrives through the `catch` as an empty string.
  for (const secret of secrets) expect(processes).not.toContain(secret);
  expect(found).toBe('');
});

test('without a network, files wait after an unmount, and arrive with the next mount', async () => {
  const program = startProgram();
  // Two at once never share a folder or a cache.
  const starts = await Promise.allSettled([program.mount(), program.mount()]);
  // Which of the two wins does not matter, only that exactly one does.
  expect(starts.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected']);
  // rclone remembers for a minute what was there.
  expect(await readdir(program.folder)).toEqual([]);
  const restore = await aws.disconnect();
  await writeFile(join(program.folder, 'new.txt'), 'mine');
  await program.untilNoted(1);
  // The file cannot leave within half a second, so the unmount is refused and the drive stays,
  // which the forced one below needs.
  expect(await program.unmount({ waitForUploadsMs: 500 })).toMatchObject({
    code: 'UPLOADS_PENDING',
    error: '1 file is still being saved or uploading to S3.',
  });
  expect(await program.unmount({ force: true, waitForUploadsMs: 0 })).toMatchObject({ pendingUploads: 1 });
  await restore();
  await program.mount();
  expect(await contents()).toEqual({ 'a/new.txt': 'mine' });
  expect(await program.logOut()).toMatchObject({ success: true });
  expect(await readdir(program.folder)).toEqual([]);
});

test('a server with a certificate of its own is mounted when the user trusts it', async () => {
  await put('a/old.txt', 'old');
  const certificate = makeCertificate({ name: 'storage', hosts: ['localhost'] });
  // Stands before the S3 server with its own certificate and passes requests on to it.
  await using server = await startTlsServer(certificate, passOnTo(aws.endpoint));
  const endpoint = `https://localhost:${server.port}`;
  const program = new TestDrives(aws.credentials, endpoint);
  onTestFinished(() => program.end());
  // Has to be set before the mount, which reads these options when it prepares rclone's
  // environment.
  program.network.networkOptionsSnapshot = () => ({
    sources: [],
    scopeHost: 'localhost',
    allowSelfSigned: true,
  });
  await program.mount({ readOnly: true });
  expect(await readFile(join(program.folder, 'old.txt'), 'utf8')).toBe('old');
});

test.runIf(canMakeExt4Drives)('on a full disk what waits is still counted, and arrives later', async () => {
  // Disposal runs in reverse order, so the program declared further down ends before its disk
  // goes. `onTestFinished` would come only after both.
  using disk = new Ext4Drive(temporaryFolder());
  const home = join(disk.path, 'home');
  await mkdir(home);
  const program = new TestDrives(aws.credentials, aws.endpoint, home);
  // Before the disk goes.
  await using _end = { [Symbol.asyncDispose]: () => program.end() };
  await program.mount();
  // Lists the folder while the server still answers; rclone then remembers it once the connection
  // is cut.
  expect(await readdir(program.folder)).toEqual([]);
  const restore = await aws.disconnect();
  await writeFile(join(program.folder, 'new.txt'), 'mine');
  await program.untilNoted(1);
  // Full before the unmount, so the waiting file has to be counted with no room to write anything
  // down.
  const makeRoom = disk.fill();
  expect(await program.unmount({ force: true, waitForUploadsMs: 0 })).toMatchObject({ pendingUploads: 1 });
  makeRoom();
  await restore();
  await program.mount();
  expect(await contents()).toEqual({ 'a/new.txt': 'mine' });
});
