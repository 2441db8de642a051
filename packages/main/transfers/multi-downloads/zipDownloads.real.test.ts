/*
 * Runs whole ZIP jobs against test objects and breaks them off at chosen points: a pause while
 * packing, a destination that is taken, a full disk, a fetched file that vanishes. Each job is
 * then run again under the same id, and the list of requested keys shows whether anything was
 * fetched anew. The steps within a test build on each other, since files left by one run are what
 * the next one starts from.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { TestJobs } from './testJobs.ts';

/** A file of an archive, as another program finds it. */
const fileIn = (archive: string, name: string) =>
  execFileSync('unzip', ['-p', archive, name], { encoding: 'utf8' });

test('makes a ZIP file that takes its place when it is whole, without fetching anything twice', async () => {
  // The keys are awkward as paths: "logs" would have to be both a file and a folder, and "x//ü"
  // has an empty part. They end up in the archive as "logs (2)" and "x/ü".
  await using test = await TestJobs.start({ logs: 'l', 'logs/a.txt': 'a', 'x//ü': '' });
  const job = await test.create('zip');
  const { destination, workDir } = job;
  const neighbour = `${destination}.partial`;
  for (const path of [destination, neighbour]) writeFileSync(path, "the user's");

  writeFileSync(join(workDir, 'unfinished.zip'), 'left when the program was killed');
  // Halts the job as soon as packing begins, when all three objects are already there.
  test.onChange = ({ status }) => {
    if (status === 'packaging') void test.jobs.halt(job.id);
  };
  expect(await test.run(job.id)).toMatchObject({ status: 'paused', completedObjects: 3 });
  test.onChange = undefined;
  expect(existsSync(join(workDir, 'unfinished.zip'))).toBe(false);
  expect(readFileSync(destination, 'utf8')).toBe("the user's");

  expect(await test.run(job.id)).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('has come meanwhile and was not replaced'),
  });
  expect(readFileSync(destination, 'utf8')).toBe("the user's");

  // Nothing can take the place of a folder with something in it.
  rmSync(destination);
  // The inner folder makes the destination non-empty, so a rename onto it fails even where an
  // empty folder would give way.
  mkdirSync(join(destination, 'inner'), { recursive: true });
  // Emptied here, so that the later check covers just the runs after the restart.
  test.requested.length = 0;
  test.restart();
  expect(await test.run(job.id)).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('The new ZIP file is ready'),
  });
  rmSync(destination, { recursive: true });
  // The inode number identifies the file itself. Finding it again at the destination proves that
  // the finished archive was moved there, not packed or copied again.
  const { ino } = statSync(join(workDir, 'whole.zip'));
  // With no free space reported, the job can still complete, because the archive is already whole.
  test.freeBytes = 0;
  expect(await test.run(job.id)).toMatchObject({ status: 'completed' });
  expect(test.requested).toEqual([]);
  expect(statSync(destination).ino).toBe(ino);

  expect(['logs (2)', 'logs/a.txt', 'x/ü'].map((name) => fileIn(destination, name))).toEqual(['l', 'a', '']);
  expect(existsSync(workDir)).toBe(false);
  expect(readFileSync(neighbour, 'utf8')).toBe("the user's");
});

test.skipIf(process.platform !== 'linux')('says why it cannot pack, and keeps what it has', async () => {
  await using test = await TestJobs.start({ a: 'a' });
  const job = await test.create('zip');
  // Linux lets /dev/full be opened, but writes to it fail with "no space left", which gives a full
  // disk without filling one.
  symlinkSync('/dev/full', join(job.workDir, 'unfinished.zip'));
  expect(await test.run(job.id)).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('is full. Free some space there'),
  });
  // Somebody removes what was fetched.
  test.onChange = ({ status }) => {
    if (status === 'packaging') rmSync(join(job.workDir, 'objects/0'));
  };
  expect(await test.run(job.id)).toMatchObject({
    status: 'failed',
    error: 'Some downloaded objects failed verification on disk. Resume downloads them again.',
  });
  test.onChange = undefined;
  // Two runs have failed by now, yet the object was requested just once; the third run has to
  // fetch it again because its file is gone.
  expect(test.requested).toEqual(['a']);
  expect(await test.run(job.id)).toMatchObject({ status: 'completed' });
  expect(test.requested).toEqual(['a', 'a']);
});
