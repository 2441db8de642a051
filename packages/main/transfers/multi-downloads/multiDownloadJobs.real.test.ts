/*
 * Takes downloads of many objects through TestJobs from creation to their end, and compares the
 * job's state and the files on the disk with what was served. Each test starts its own TestJobs
 * with `await using`, so it is disposed of when the test ends, also after a failed expectation.
 * Between two runs the tests change the stored objects, the job's files or the surroundings, such
 * as free space, identity and network. A resumed run has to find out from the manifest, the log
 * and the files what is still missing. `test.requested` shows what it asked for, and has to be
 * emptied before the run that counts.
 */
import { spawnSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { RecordFile } from '@corvane/shell/storage/recordFile.ts';
import { expect, test } from 'vitest';
import { storesIn } from '../../testing/testStores.ts';
import { bootedAt } from '../downloads/resumeState.ts';
import { TestJobs } from './testJobs.ts';

/** The files below a folder with their content. */
function filesIn(folder: string): Record<string, string> {
  // Folders are dropped here, so an empty one that was left behind would not show in the result.
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((found) =>
    found.isFile(),
  );
  const paths = files.map(({ parentPath, name }) => join(parentPath, name));
  return Object.fromEntries(
    paths.map((path) => [path.slice(folder.length + 1), readFileSync(path, 'utf8')]).sort(),
  );
}

// The keys are chosen to clash on a disk: `logs` cannot be a file and a folder at once, and `a//b`
// has a folder without a name.
test('fills a new folder with the objects, and leaves nothing else there', async () => {
  await using test = await TestJobs.start({
    logs: 'l',
    'logs/a.txt': 'a',
    'a//b': '',
    c: 'c'.repeat(100_000),
  });
  const { id, destination } = await test.create();
  // The bytes are 1 + 1 + 0 + 100,000 = 100,002; the empty object adds none but still counts as
  // completed and verified.
  expect(await test.run(id)).toMatchObject({
    status: 'completed',
    objectCount: 4,
    completedObjects: 4,
    md5VerifiedObjects: 4,
    transferredBytes: 100_002,
    failures: [],
  });
  // The work folder of a folder job lies below its destination, so this comparison also fails when
  // the manifest or the log was not removed.
  expect(filesIn(destination)).toEqual({
    'logs (2)': 'l',
    'logs/a.txt': 'a',
    'a/b': '',
    c: 'c'.repeat(100_000),
  });
  expect(test.jobs.clearFinished()).toBe(1);
  expect(test.jobs.listJobs()).toEqual([]);
});

test.skipIf(process.platform !== 'linux')('leaves no file open, which Windows could not remove', async () => {
  await using test = await TestJobs.start({ a: 'a' });
  const { id, workDir } = await test.create('zip');
  await test.run(id);
  // `ls` also complains of files that are closed while it looks.
  const { stdout } = spawnSync('ls', ['-l', `/proc/${process.pid}/fd`], { encoding: 'utf8' });
  // In the long format `ls` prints the target of each descriptor's link, so a file still open in
  // the work folder would show with its path.
  expect(stdout).not.toContain(workDir);
});

test('goes on after the program was killed with what is missing, and trusts no file without its line', async () => {
  await using test = await TestJobs.start({ a: 'aa', b: 'bb', c: 'cc', d: 'dd' });
  const job = await test.create();
  // A refusal without a body leaves only the status to name the failure, hence the code HTTP_403
  // below.
  test.objects.get('d')!.misbehave = (_, response) => {
    response.writeHead(403).end();
    return true;
  };
  expect(await test.run(job.id)).toMatchObject({
    status: 'failed',
    error: '1 object(s) could not be downloaded and verified. Resume retries only the remaining objects.',
    failures: [{ key: 'd', code: 'HTTP_403' }],
  });
  test.objects.get('d')!.misbehave = undefined;
  // The log has one JSON line for each finished object. `d` failed, so the lines with a key are
  // those of `a`, `b` and `c`, in the order in which they were finished.
  const log = join(job.workDir, 'completed.ndjson');
  // The last line is torn, and the user has shortened a file.
  const lines = readFileSync(log, 'utf8')
    .split('\n')
    .filter((line) => line.includes('"key"'));
  // The joined text has no line break at its end, so the five characters come off the last record
  // itself and it can no longer be parsed.
  writeFileSync(log, lines.join('\n').slice(0, -5));
  // The keys come from the lines in memory, which are still intact. Reversed, the first is the
  // torn one, and `whole[0]` is the one logged just before it.
  const [torn, ...whole] = lines.reverse().map((line) => JSON.parse(line).key);
  // One byte is left of two, so the log still vouches for a file whose size no longer fits.
  truncateSync(join(job.destination, whole[0]), 1);
  // Empties the array in place, so that only the requests after the restart are compared.
  test.requested.length = 0;
  test.restart();
  expect(await test.run(job.id)).toMatchObject({ status: 'completed', completedObjects: 4 });
  // Three of the four are fetched: the one with the torn line, although its file is complete, the
  // shortened one, and `d`. Sorting makes the order of the requests irrelevant.
  expect(test.requested.toSorted()).toEqual([torn, whole[0], 'd'].toSorted());
  expect(filesIn(job.destination)).toEqual({ a: 'aa', b: 'bb', c: 'cc', d: 'dd' });
});

test('gives each kind of failure its own sentence, and fetches the others all the same', async () => {
  await using test = await TestJobs.start({ same: '0', changed: '1', gone: '2', archived: '3', z: '4' });
  const job = await test.create();
  // The manifest already holds the old revision, so the object changes between the creation of the
  // job and its run.
  test.put('changed', 'another');
  test.objects.delete('gone');
  test.objects.get('archived')!.misbehave = (_, response) => {
    response.writeHead(403).end('<Error><Code>InvalidObjectState</Code></Error>');
    return true;
  };
  const { status, completedObjects, failures } = await test.run(job.id);
  expect({ status, completedObjects }).toEqual({ status: 'failed', completedObjects: 2 });
  // Keyed by object, as the order in which the failures arrive does not matter.
  expect(Object.fromEntries(failures.map(({ key, error, code }) => [key, `${code}: ${error}`]))).toEqual({
    changed:
      'SourceChanged: changed changed in S3 after the download was reviewed. Resume the download to get it as it is now.',
    gone: 'NoSuchKey: gone is no longer in the bucket. Resume the download to go on without it.',
    archived:
      "InvalidObjectState: archived is archived and can't be downloaded until it is restored. Restore it first, then resume the download.",
  });

  // The user takes the changed one as it is now, and leaves out the others.
  const pending = await test.jobs.readPending(job.id);
  const { eTag, content } = test.objects.get('changed')!;
  // The map that `readPending` gives has the place in the manifest as its key, and `revise`
  // expects the same places. Null leaves `gone` and `archived` out.
  const revisions = pending.entries().map(([index, { key }]) => {
    return [index, key === 'changed' ? { size: content.length, eTag } : null] as const;
  });
  await test.jobs.revise(job.id, new Map(revisions));
  // Of five objects two are left out. The bytes are 1 for `same`, 7 for `another` and 1 for `z`,
  // which makes 9.
  expect(await test.run(job.id)).toMatchObject({ status: 'completed', objectCount: 3, totalBytes: 9 });
  expect(filesIn(job.destination)).toEqual({ same: '0', changed: 'another', z: '4' });
});

// Needs Linux for `/dev/full`, a device that fails each write as a full disk does.
test.skipIf(process.platform !== 'linux')('stops with one sentence when the disk is full', async () => {
  await using test = await TestJobs.start({ a: '1', b: '2', c: '3', d: '4', e: '5', f: '6' });
  const job = await test.create();
  const partial = join(job.destination, 'c.mirelo-part');
  // The link takes the name under which `c` is written while it arrives, so the run hits the full
  // disk at that object.
  symlinkSync('/dev/full', partial);
  // A full disk ends the whole job and is not held against an object, so `failures` stays empty.
  expect(await test.run(job.id)).toMatchObject({
    status: 'failed',
    error: `The disk with ${test.folder} is full. Free some space there, then try again: what has arrived is kept.`,
    failures: [],
  });
  rmSync(partial);
  // A manifest is written under this name first and renamed only when it is complete. The failure
  // comes before the rename, so the old manifest stays and the job can still run below.
  const newManifest = join(job.workDir, 'manifest.json.tmp');
  symlinkSync('/dev/full', newManifest);
  await expect(test.jobs.revise(job.id, new Map([[0, null]]))).rejects.toThrow('is full. Free some space');
  rmSync(newManifest);
  // With both links gone, only the measured free space can stop the job now.
  test.freeBytes = 0;
  expect(await test.run(job.id)).toMatchObject({
    error: expect.stringMatching(/^Not enough free disk space: \d/),
  });
  // Six objects of one byte each need 6 bytes at most, so exactly enough room must do.
  test.freeBytes = 6;
  expect(await test.run(job.id)).toMatchObject({ status: 'completed' });
});

test('goes on when the disk is there again', async () => {
  await using test = await TestJobs.start({ a: '1' });
  const { id, destination, workDir } = await test.create();
  // The work folder moves away with the destination. Reading the manifest then fails, and as its
  // folder is missing too, the message speaks of the disk and not of a damaged manifest.
  renameSync(destination, `${destination} away`);
  expect(await test.run(id)).toMatchObject({
    status: 'failed',
    error: `${workDir} is not there. If it is on another disk, connect that one, then resume the download.`,
  });
  renameSync(`${destination} away`, destination);
  expect(await test.run(id)).toMatchObject({ status: 'completed' });
});

// The kernel lets nobody create folders in `/sys`, so creating the job already fails when it makes
// its work folder.
test.skipIf(process.platform !== 'linux')('says where it may not write', async () => {
  await using test = await TestJobs.start({ a: '1' });
  await expect(test.create('zip', '/sys')).rejects.toThrow('Corvane may not write to /sys.');
});

test.each([
  ['in the middle of an object', false],
  ['with what is surely on the disk after a start of the computer', true],
])('pauses at once, and goes on for its owner only, %s', async (_, hasStarted) => {
  const film = Buffer.alloc(1_200_000, 'film');
  await using test = await TestJobs.start({ a: 'a', film });
  const job = await test.create();
  const object = test.objects.get('film')!;
  const arrived = Promise.withResolvers<void>();
  // Promises 1,200,000 bytes, sends 1,000,000 and never ends the response, so the job hangs in the
  // middle of the object until it is halted.
  object.misbehave = (_, response) => {
    response.writeHead(200, { 'content-length': film.length }).write(film.subarray(0, 1_000_000));
    arrived.resolve();
    return true;
  };
  test.jobs.start(job.id);
  await arrived.promise;
  // `a` has a single byte, so more than 1 means that a part of the film has been counted.
  await expect.poll(() => test.jobs.listJobs()[0]!.transferredBytes).toBeGreaterThan(1);
  await expect(test.jobs.discard(job.id)).rejects.toThrow('Pause the download before discarding it.');
  expect(await test.jobs.halt(job.id)).toMatchObject({ status: 'paused' });
  expect(test.jobs.hasActiveJobs()).toBe(false);

  test.identity = 'eve';
  // `start` checks the owner before it begins anything and throws at once, hence the function and
  // no `rejects`.
  expect(() => test.jobs.start(job.id)).toThrow('Sign in there to go on with it.');
  test.identity = 'ada';
  object.misbehave = undefined;
  // `utimesSync` takes seconds, so the milliseconds are divided; the result is an hour before the
  // computer started.
  const before = bootedAt() / 1000 - 3600;
  if (hasStarted) utimesSync(join(job.workDir, 'completed.ndjson'), before, before);
  // 1,200,000 + 1 bytes, in both cases: what arrived before the pause is not counted twice, even
  // when it is fetched again.
  expect(await test.run(job.id)).toMatchObject({ status: 'completed', transferredBytes: film.length + 1 });
  // Without a new start of the computer the request goes on behind the bytes that are there. With
  // a log older than the start, the partial file is not relied on, and the request begins at 0.
  expect(object.requests.at(-1)!.start > 0).toBe(!hasStarted);
  expect(readFileSync(join(job.destination, 'film')).equals(film)).toBe(true);
});

test('waits for the network, and says so', async () => {
  await using test = await TestJobs.start({ a: 'a', b: 'b' });
  const job = await test.create();
  test.isOffline = true;
  // Lets the network return only once the job has said that it waits. The handler removes itself,
  // so its absence after the run proves that the message came.
  test.onChange = ({ error }) => {
    if (error !== 'Waiting for the network…') return;
    test.onChange = undefined;
    test.isOffline = false;
  };
  expect(await test.run(job.id)).toMatchObject({ status: 'completed', failures: [] });
  expect(test.onChange).toBeUndefined();
  expect(test.jobs.listJobs()[0]!.error).toBeUndefined();
});

test('counts on after a pause in the middle of an object', async () => {
  const film = Buffer.alloc(1_200_000, 'film');
  await using test = await TestJobs.start({ film });
  const { id } = await test.create();
  // Each answer brings 400,000 bytes from the requested place and then stalls. The second request
  // should start at 400,000 and get status 206 with the range 400000-1199999/1200000.
  test.objects.get('film')!.misbehave = ({ start }, response) => {
    const range = `bytes ${start}-${film.length - 1}/${film.length}`;
    response.writeHead(start > 0 ? 206 : 200, { 'content-range': range });
    response.write(film.subarray(start, start + 400_000));
    return true;
  };
  // The first round stops at 400,000 and the second at 800,000; a job that began anew would show
  // 400,000 again.
  for (const transferredBytes of [400_000, 800_000]) {
    test.jobs.start(id);
    await expect.poll(() => test.jobs.listJobs()).toMatchObject([{ transferredBytes }]);
    expect(await test.jobs.halt(id)).toMatchObject({ transferredBytes });
    // There is room for the rest alone.
    test.freeBytes = film.length - transferredBytes;
  }
});

test('asks for a new sign-in when the keys are no longer accepted', async () => {
  await using test = await TestJobs.start({ a: 'a' });
  test.objects.get('a')!.misbehave = (_, response) => {
    response.writeHead(400).end('<Error><Code>ExpiredToken</Code></Error>');
    return true;
  };
  // Expired keys would fail for every object, so the job as a whole gets the sentence about
  // signing in.
  expect(await test.run((await test.create()).id)).toMatchObject({
    status: 'failed',
    error: 'Your sign-in is no longer accepted. Sign in again, then resume the download.',
  });
});

test('fetches again what a power cut has left without its content, and trusts the rest', async () => {
  await using test = await TestJobs.start({ old: 'old', late: 'late', empty: 'some', failing: '' });
  const job = await test.create();
  // Takes an object out of the store and returns the function that puts it back.
  const take = (key: string) => {
    const object = test.objects.get(key)!;
    test.objects.delete(key);
    return () => test.objects.set(key, object);
  };
  // With `failing` away the first run cannot complete, so the job keeps its log and can be
  // resumed.
  const giveBack = [take('failing')];
  await test.run(job.id);
  // Four zero bytes are as long as `some`, so the size alone does not give the damage away.
  writeFileSync(join(job.destination, 'empty'), '\0\0\0\0');
  const cut = bootedAt() / 1000 - 3600;
  utimesSync(join(job.workDir, 'completed.ndjson'), cut, cut);
  // `late` is as recent as the damaged file but intact, and `old` is ten minutes older. Neither
  // may be fetched again.
  for (const name of ['late', 'empty']) utimesSync(join(job.destination, name), cut - 1, cut - 1);
  utimesSync(join(job.destination, 'old'), cut - 600, cut - 600);

  // The damaged file is remembered also when it cannot be fetched at first.
  giveBack.push(take('empty'));
  test.requested.length = 0;
  // `old` and `late` count as completed; `empty` and `failing` are both out of the store during
  // this run.
  expect(await test.run(job.id)).toMatchObject({ status: 'failed', completedObjects: 2 });
  for (const give of giveBack) give();
  expect(await test.run(job.id)).toMatchObject({ status: 'completed' });
  // A set, because the two runs may ask for the same key more than once.
  expect(new Set(test.requested)).toEqual(new Set(['empty', 'failing']));
  expect(filesIn(job.destination)).toEqual({ old: 'old', late: 'late', empty: 'some', failing: '' });
});

test('discards what it has made, and nothing that a changed file leads it to', async () => {
  await using test = await TestJobs.start({ a: 'a' });
  const foreign = join(test.folder, 'mine');
  mkdirSync(join(foreign, 'objects'), { recursive: true });
  // These are names that a work folder uses too, so a removal that went by the names alone would
  // take them.
  for (const name of ['manifest.json', 'completed.ndjson', 'objects/0'])
    writeFileSync(join(foreign, name), '{}');
  const [job, changed] = [await test.create('zip'), await test.create('zip')];
  // The first job has already taken the plain name, so the second ZIP file moves to a numbered
  // one.
  expect(changed.workDir).toBe(`${job.destination} (2).mirelo-download`);
  const rows = new RecordFile<MultiDownloadJob>(join(test.folder, 'multi-download-jobs.ndjson'));
  // Points the stored row at the foreign folder, and the restart makes the jobs read it from
  // there.
  rows.save([{ ...changed, workDir: foreign }]);
  test.restart();
  for (const { id } of [job, changed]) await test.jobs.discard(id);
  expect(test.jobs.listJobs()).toEqual([]);
  expect(existsSync(job.workDir)).toBe(false);
  // The row of the changed job is gone, yet the three files in the folder it named are still
  // there.
  expect(Object.keys(filesIn(foreign))).toHaveLength(3);
});

test('takes over the jobs of earlier versions', async () => {
  await using test = await TestJobs.start({ a: 'a', b: 'b' });
  const { id, workDir, destination, ...job } = await test.create();
  const entries = ['a', 'b'].map((key) => ({
    key,
    size: 1,
    eTag: test.objects.get(key)!.eTag,
    archivePath: key,
  }));
  // `entries` has to come last: the reader knows the former format, all on one line, by the `]}`
  // at the end of the first line.
  writeFileSync(
    join(workDir, 'manifest.json'),
    JSON.stringify({ version: 1, jobId: id, destination, entries }),
  );
  // Without the newer record file the jobs have to come from the old settings store.
  rmSync(join(test.folder, 'multi-download-jobs.ndjson'));
  // A former row has neither `identity` nor `endpoint`; the storage stands in `connectionId`
  // instead.
  const { identity: _, endpoint, ...former } = { ...job, id, workDir, destination, status: 'running' };
  storesIn(test.folder)
    .settings('multi-download-jobs-v1')
    .set('jobs', [{ ...former, connectionId: endpoint }]);
  test.restart();
  expect(test.jobs.listJobs()).toMatchObject([
    {
      id,
      endpoint: 'aws',
      status: 'interrupted',
      error: 'Corvane closed before this download finished. Resume continues from the verified objects.',
    },
  ]);
  // The row names no owner, and the job must still be allowed to go on.
  expect(await test.run(id)).toMatchObject({ status: 'completed' });
  expect(filesIn(destination)).toEqual({ a: 'a', b: 'b' });
});
