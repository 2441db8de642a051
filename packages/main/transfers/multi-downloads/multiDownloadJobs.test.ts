/*
 * Runs two folder downloads through TestJobs, one without trouble and one that is resumed after
 * its files were damaged. The second fails on one object, has its log and a finished file cut
 * short, and is then restarted. What it requests afterwards shows which files it still accepted,
 * so the list of requests is emptied just before.
 */
import { readdirSync, readFileSync, truncateSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { TestJobs } from './testJobs.ts';

/** The files below a folder with their content. */
function filesIn(folder: string): Record<string, string> {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((found) =>
    found.isFile(),
  );
  const paths = files.map(({ parentPath, name }) => join(parentPath, name));
  return Object.fromEntries(
    paths.map((path) => [path.slice(folder.length + 1), readFileSync(path, 'utf8')]).sort(),
  );
}

test('fills a new folder with the objects, and leaves nothing else there', async () => {
  await using test = await TestJobs.start({
    logs: 'l',
    'logs/a.txt': 'a',
    'a//b': '',
    c: 'c'.repeat(100_000),
  });
  const { id, destination } = await test.create();
  expect(await test.run(id)).toMatchObject({
    status: 'completed',
    objectCount: 4,
    completedObjects: 4,
    md5VerifiedObjects: 4,
    transferredBytes: 100_002,
    failures: [],
  });
  // `logs` is also needed as a folder, so the object of that name gets a number, and the empty
  // part of `a//b` disappears.
  expect(filesIn(destination)).toEqual({
    'logs (2)': 'l',
    'logs/a.txt': 'a',
    'a/b': '',
    c: 'c'.repeat(100_000),
  });
  expect(test.jobs.clearFinished()).toBe(1);
  expect(test.jobs.listJobs()).toEqual([]);
});

test('goes on after the program was killed with what is missing, and trusts no file without its line', async () => {
  await using test = await TestJobs.start({ a: 'aa', b: 'bb', c: 'cc', d: 'dd' });
  const job = await test.create();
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
  const log = join(job.workDir, 'completed.ndjson');
  // The last line is torn, and the user has shortened a file.
  const lines = readFileSync(log, 'utf8');
  // Takes a count of characters for one of bytes, which agree as long as the log is plain ASCII.
  truncateSync(log, lines.length - 5);
  // Parses the text read before the cut, so the key of the torn line is still known.
  const [torn, ...whole] = lines
    .trim()
    .split('\n')
    .reverse()
    .map((line) => JSON.parse(line).key);
  truncateSync(join(job.destination, whole[0]), 1);
  test.requested.length = 0;
  test.restart();
  expect(await test.run(job.id)).toMatchObject({ status: 'completed', completedObjects: 4 });
  // The fourth object has an intact line and file, and is not requested again.
  expect(test.requested.toSorted()).toEqual([torn, whole[0], 'd'].toSorted());
  expect(filesIn(job.destination)).toEqual({ a: 'aa', b: 'bb', c: 'cc', d: 'dd' });
});
