/*
 * Runs `RecordFile` against real files in a temporary folder that is made anew for each test. What
 * one instance wrote is read by a second one on the same path, so memory and disk are compared.
 * Two tests let the file grow past a million bytes and follow its rewriting: only `setTimeout` and
 * `clearTimeout` are faked there, while `setImmediate` stays real and gives the file work its
 * turns. The Linux test leaves the writing to a child process, because it runs under a limit on
 * file size.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RecordFile } from './recordFile.ts';

interface Job {
  id: string;
  count: number;
  text?: string;
}

let folder: string;
let path: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'records-'));
  path = join(folder, 'jobs.ndjson');
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
});

const open = () => new RecordFile<Job>(path);
/**
 * Without an argument this opens the file afresh and tells what is on disk; with one it tells what
 * that instance holds in memory.
 */
const idsIn = (jobs = open()) => jobs.list().map(({ id }) => id);

test('the last state of a record counts, in its first place, also after the next opening', () => {
  const jobs = open();
  expect([jobs.list(), existsSync(path)]).toEqual([[], false]);
  jobs.save([
    { id: 'a', count: 1 },
    { id: 'b', count: 1 },
    { id: 'c', count: 1 },
  ]);
  // A key that is set again keeps its place in a Map, so "a" stays ahead of "c". Removing an id
  // that no record has changes nothing.
  jobs.save([{ id: 'a', count: 2 }]);
  jobs.remove(['b', 'unknown']);
  // `list` parses the lines anew at each call, so the 3 lands in a passing object and the count
  // stays 2.
  jobs.list()[0]!.count = 3;
  const left = [
    { id: 'a', count: 2 },
    { id: 'c', count: 1 },
  ];
  expect([jobs.list(), open().list(), [...jobs.ids()], jobs.size]).toEqual([left, left, ['a', 'c'], 2]);
  if (process.platform !== 'win32') expect(statSync(path).mode & 0o777).toBe(0o600);
});

test('another field may tell the records apart', () => {
  const openParts = () => new RecordFile<{ i: number; size: number }>(path, 'i');
  const parts = openParts();
  parts.save([
    { i: 0, size: 5 },
    { i: 1, size: 5 },
  ]);
  parts.save([{ i: 0, size: 6 }]);
  // Saving only appends: the first state of record 0 is still in the file, and the later line wins
  // on reading.
  expect(readFileSync(path, 'utf8')).toBe('{"i":0,"size":5}\n{"i":1,"size":5}\n{"i":0,"size":6}\n');
  expect(openParts().list()).toEqual([
    { i: 0, size: 6 },
    { i: 1, size: 5 },
  ]);
});

test('any number of records comes and goes at once', () => {
  const jobs = open();
  // More than a call takes as arguments.
  jobs.save(Array.from({ length: 140_000 }, (_, count) => ({ id: `${count}`, count })));
  expect(jobs.size).toBe(140_000);
  // `ids` walks the live map, so `remove` has to copy the ids before the first one is deleted.
  jobs.remove(jobs.ids());
  expect(jobs.size).toBe(0);
});

test('a long file is made short again, while records come, and damaged lines are put aside', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  vi.spyOn(console, 'warn').mockReturnValue();
  // Five lines without a usable record: `null` has no fields, 7 and the object have no id, and the
  // last two are not JSON. The empty line before them is not put aside.
  const damaged = 'null\n7\n{"count":1}\n\0\0\n{"id":"torn","cou';
  writeFileSync(path, `{"id":"a","count":1}\n\n${damaged}`);
  const jobs = open();
  // About 1.5 million bytes, of which only the last 300,000 count.
  for (let count = 0; count < 5; count++) jobs.save([{ id: 'b', count, text: 'x'.repeat(300_000) }]);
  expect(idsIn()).toEqual(['a', 'b']);

  vi.advanceTimersByTime(1000);
  // Saves one record per turn until the rewriting has brought the size down. More than three ids
  // at the end means that at least two late ones came meanwhile, besides "a" and "b".
  for (let count = 0; statSync(path).size > 1_000_000; count++) {
    jobs.save([{ id: `late ${count}`, count }]);
    await new Promise(setImmediate);
  }
  expect(readFileSync(`${path}.damaged`, 'utf8')).toBe(`${damaged}\n`);
  expect(idsIn(jobs).length).toBeGreaterThan(3);
  expect(open().list()).toEqual(jobs.list());
  expect(readdirSync(folder)).toEqual(['jobs.ndjson', 'jobs.ndjson.damaged']);
});

test('nothing is left of records that were replaced, also when the file is just being made short', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const jobs = open();
  for (let count = 0; count < 5; count++) jobs.save([{ id: 'a', count, text: 'x'.repeat(300_000) }]);
  vi.advanceTimersByTime(1000);
  // The temporary file shows that the rewriting is under way. If it still finished after
  // `replaceAll`, record "a" would come back.
  while (!existsSync(`${path}.tmp`)) await new Promise(setImmediate);
  jobs.replaceAll([{ id: 'b', count: 1 }]);
  jobs.save([{ id: 'c', count: 2 }]);
  while (existsSync(`${path}.tmp`)) await new Promise(setImmediate);
  expect(readFileSync(path, 'utf8')).toBe('{"id":"b","count":1}\n{"id":"c","count":2}\n');
  expect(idsIn(jobs)).toEqual(['b', 'c']);
});

test.runIf(process.platform === 'linux')(
  'a write that the disk cuts short costs its own line only, and no space',
  () => {
    const script = `
    import { execFileSync } from 'node:child_process';
    import { RecordFile } from ${JSON.stringify(import.meta.resolve('./recordFile.ts'))};
    const jobs = new RecordFile(${JSON.stringify(path)});
    jobs.save([{ id: 'a' }]);
    try { jobs.save([{ id: 'long', text: 'x'.repeat(100_000) }]); } catch (error) { console.log(error.code); }
    execFileSync('prlimit', ['--fsize=unlimited', '--pid', process.pid]);
    jobs.save([{ id: 'b' }]);
    console.log([...jobs.ids()].join());`;
    // The limit on a file's size cuts a write off in its middle, as a full disk does.
    const limited = ['-c', `trap '' XFSZ; ulimit -S -f 8; exec "$@"`, 'sh', process.execPath];
    // With the signal ignored, a write beyond the limit fails with EFBIG instead of ending the
    // process. The limit is a soft one, so the script can lift it for its last save.
    const printed = execFileSync('sh', [...limited, '--input-type=module', '--eval', script]);
    expect(String(printed)).toBe('EFBIG\na,b\n');
    // Nothing of the long record is left but an empty line, which the next opening passes over.
    expect(readFileSync(path, 'utf8')).toBe('{"id":"a"}\n\n{"id":"b"}\n');
    expect(idsIn()).toEqual(['a', 'b']);
  },
  30_000,
);
