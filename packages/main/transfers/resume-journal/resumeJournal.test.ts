/*
 * Checks the journal against real files in a temporary folder, since its promises concern what is
 * on disk after a crash, a failed write or a restart. `leave` lays down the files of an earlier
 * run, `keysIn` reads them through a journal, and `logged` collects what went to the console. Most
 * expectations compare keys and messages together, so that a recovery which happens silently, or a
 * warning without cause, fails too.
 */
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ResumeJournal } from './resumeJournal.ts';
import type { UploadStateEntry } from './uploadStateEntry.ts';

let folder: string;
let path: string;
const logged: string[] = [];

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-resume-'));
  path = join(folder, 'upload_state.json');
  // The arguments of a call are joined into one text, so a pattern can span the prefix, the
  // message and the path.
  for (const method of ['warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation((...texts) => void logged.push(texts.join(' ')));
  }
});

afterEach(() => {
  vi.restoreAllMocks();
  // The array is shared by all tests and must be emptied in place, or messages would count against
  // the next test.
  logged.length = 0;
  rmSync(folder, { recursive: true });
});

/**
 * `more` is spread last, so a test can overwrite a required field, as with `uploadId: null`.
 */
const row = (name: string, more: object = {}): UploadStateEntry => ({
  filePath: `/home/ada/${name}`,
  s3Key: name,
  uploadId: `id of ${name}`,
  bucketName: 'films',
  ...more,
});

/** Lays down the files of an earlier run, each with its age in seconds. */
function leave(files: Record<string, [age: number, content: unknown]>): void {
  // The ending picks the file: an empty one is the journal itself, `.tmp` an unfinished write,
  // `.bak` the backup.
  for (const [ending, [age, content]] of Object.entries(files)) {
    const file = `${path}${ending}`;
    // Text is written as it stands, which allows JSON that breaks off in the middle, like `{"a":
    // {`.
    writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content));
    // Times count back from a fixed moment, so equal ages give exactly equal times. Age 9 gives
    // 1_799_999_991, which is older than age 0.
    const time = 1_800_000_000 - age;
    utimesSync(file, time, time);
  }
}

/**
 * Without an argument a new journal reads the files, as after a restart. With one, the answer
 * comes from the rows it already holds.
 */
const keysIn = async (journal = new ResumeJournal(folder)) => Object.keys(await journal.getUploadState());

describe('after an earlier run', () => {
  const a = { a: row('a') };
  const b = { b: row('b') };
  // Each case gives its name, the files, the expected keys and the expected messages. An empty
  // list of messages means that nothing may be logged.
  it.each<[string, Parameters<typeof leave>[0], string[], RegExp[]]>([
    ['finds nothing where there is nothing', {}, [], []],
    ['takes the file', { '': [0, a], '.bak': [9, b] }, ['a'], []],
    ['takes an empty file before an older backup', { '': [0, {}], '.bak': [9, b] }, [], []],
    [
      'finishes a write that was not put in its place',
      { '': [9, a], '.tmp': [0, b] },
      ['b'],
      [/^\[uploadState\] Recovered 1 rows from temp /],
    ],
    ['leaves an older unfinished write alone', { '': [0, a], '.tmp': [9, b] }, ['a'], []],
    ['prefers the file among equally old ones', { '': [0, a], '.tmp': [0, b], '.bak': [0, b] }, ['a'], []],
    [
      'takes the backup of a cut file',
      { '': [0, '{"a": {'], '.bak': [9, b] },
      ['b'],
      [/Ignoring unreadable primary .*upload_state\.json: /, /Recovered 1 rows from backup .*\.bak$/],
    ],
    [
      'takes the backup when no row is whole',
      { '': [0, { a: {} }], '.bak': [9, b] },
      ['b'],
      [/Skipping invalid state entry: a$/, /contains no valid entries/, /Recovered/],
    ],
    ['takes no list for rows', { '': [0, []] }, [], [/State root is not an object/]],
    [
      'drops only the damaged rows',
      { '': [0, { ...a, x: null }], '.bak': [9, b] },
      ['a'],
      [/Skipping invalid state entry: x$/],
    ],
  ])('%s', async (_, files, keys, messages) => {
    leave(files);
    expect(await keysIn()).toEqual(keys);
    expect(logged).toEqual(messages.map((message) => expect.stringMatching(message)));
    // What was recovered is there again for the next run.
    if (files['.tmp']?.[0] === 0 && files['']?.[0] !== 0)
      expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual(b);
  });

  it('does without a file that cannot be read', async () => {
    // A folder in the file's place exists but cannot be read as a file, which gives EISDIR and not
    // the quiet case of a missing file.
    mkdirSync(path);
    leave({ '.bak': [9, a] });
    expect(await keysIn()).toEqual(['a']);
    expect(logged).toEqual([
      expect.stringMatching(/^\[uploadState\] Ignoring unreadable primary .*: EISDIR/),
      expect.stringMatching(/Recovered/),
    ]);
  });

  it('drops a row with a field that nobody could work with', async () => {
    // 64 hexadecimal digits, here in capitals; `slice(1)` below leaves 63, which is refused.
    const hash = 'AB'.repeat(32);
    // These mark the accepted side of the limits: exactly 5 MiB for a part, an empty source, a
    // fraction in the modification time. An unknown `status` does not cost the row either.
    const good = [
      {},
      { partSize: 5_242_880 },
      { sourceSize: 0 },
      { sourceSha256: hash },
      { status: 'new' },
      { ifNoneMatch: '*' },
      { sourceMtimeMs: 1.5 },
    ];
    // Each of these has a single wrong field, so a row that survives points at the one check that
    // failed.
    const bad = [
      { uploadId: null },
      { partSize: 5_242_879 },
      { sourceSize: -1 },
      { sourceSize: 1.5 },
      { sourceSha256: hash.slice(1) },
      { ifNoneMatch: 'x' },
      { origin: 'sync' },
      { ifMatch: 1 },
    ];
    // The index serves as the key: the good rows get 0 to 6, the bad ones 7 to 14, and only the
    // first seven may come back.
    const rows = [...good, ...bad].map((more, index) => [index, row('a', more)]);
    leave({ '': [0, Object.fromEntries(rows)] });
    expect(await keysIn()).toEqual(good.map((_, index) => String(index)));
  });
});

it('keeps every change of steps that are asked for at once, also for the next run', async () => {
  const journal = new ResumeJournal(folder);
  await journal.setUploadState({ old: row('old') });
  // The first step is still waiting when the others are asked for. If they overlapped, the first
  // and the third would start from the same rows and one change would be lost. The rejected step
  // in the middle must neither write nor block the queue.
  await Promise.all([
    journal.editUploadState(async (rows) => {
      await new Promise((resolve) => setTimeout(resolve, 10));
      rows.a = row('a');
      return true;
    }),
    expect(journal.editUploadState(() => Promise.reject(new Error('no')))).rejects.toThrow('no'),
    journal.editUploadState((rows) => delete rows.old),
  ]);
  // First the rows in memory, then those that a new journal reads from disk.
  expect(await keysIn(journal)).toEqual(['a']);
  expect(await keysIn()).toEqual(['a']);
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(logged).toEqual([]);
});

it('writes nothing when nothing changed, and lets nobody change its rows from outside', async () => {
  const journal = new ResumeJournal(folder);
  await journal.editUploadState((rows) => {
    rows.a = row('a');
    // The callback has changed its copy but answers false, so that copy is dropped.
    return false;
  });
  const rows = await journal.getUploadState();
  rows.b = row('b');
  expect(await keysIn(journal)).toEqual([]);
  // Not even an empty journal file may appear.
  expect(readdirSync(folder)).toEqual([]);
});

it('keeps the rows that it had when a write fails', async () => {
  const journal = new ResumeJournal(folder);
  await journal.setUploadState({ a: row('a') });
  // Nothing can be written where a folder stands.
  mkdirSync(`${path}.tmp`);
  await expect(journal.setUploadState({})).rejects.toThrow();
  expect(logged).toEqual([expect.stringContaining('[uploadState] Failed to persist state')]);
  // The journal takes over new rows only after the write has succeeded, so the failed call leaves
  // `a` in memory as well as on disk.
  expect(await keysIn(journal)).toEqual(['a']);
  rmSync(`${path}.tmp`, { recursive: true });
  expect(await keysIn()).toEqual(['a']);
});
