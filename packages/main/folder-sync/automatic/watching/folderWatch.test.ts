/*
 * Tests FolderWatch on real folders with a clock moved by hand. Changes on disk reach the watch in
 * real time, so the tests poll for them, while the wait for quiet and the regular look for the
 * folder pass only when advanceTimersByTime is called. The usual course is to change something,
 * wait with expectSeen until the watch has noticed, and then let time pass with expectReport.
 * Without the middle step the clock could run ahead of the system's events.
 */
import {
  appendFileSync,
  linkSync,
  mkdirSync,
  mkdtempSync,
  renameSync,
  rmSync,
  watch as watchPlainly,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FolderWatch } from './folderWatch.ts';

let home: string;
let folder: string;
let watch: FolderWatch;
let reports: number;
let onReport: () => void;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
  home = mkdtempSync(join(tmpdir(), 'watch-'));
  folder = join(home, 'photos');
  reports = 0;
  onReport = () => {};
  write('may/old');
  watch = new FolderWatch(
    { localPath: folder, excludePatterns: ['build', 'raw/**'] },
    {
      onChanging() {},
      onChange() {
        reports++;
        onReport();
      },
      // A folder that is moved away has to be awaited and not told as an error, so a call here
      // fails the test.
      onError: ({ message }) => expect.unreachable(message),
    },
  );
  // The folder is watched as soon as a change is seen.
  const isSeen = () => {
    // Written again at each poll, because the watch opens only after an asynchronous look and may
    // miss what was written before.
    write('first');
    return isWaiting();
  };
  await expect.poll(isSeen, { interval: 5 }).toBe(true);
  await expectReport();
});
afterEach(() => {
  watch.close();
  vi.useRealTimers();
  rmSync(home, { recursive: true, force: true });
});

const at = (path: string) => join(folder, path);

function write(path: string, content = 'x'): void {
  mkdirSync(dirname(at(path)), { recursive: true });
  writeFileSync(at(path), content);
}

/** Whether the watch has seen a change and waits for quiet. Its other timer looks for the folder itself. */
const isWaiting = () => vi.getTimerCount() === 2;

const expectSeen = () => expect.poll(isWaiting, { interval: 5 }).toBe(true);

/** Lets time pass until one change is reported, and answers how long that was, in milliseconds. */
async function expectReport(whilePassing = () => {}): Promise<number> {
  const before = reports;
  let passed = 0;
  const pass = () => {
    whilePassing();
    vi.advanceTimersByTime(500);
    passed += 500;
    return reports - before;
  };
  // Has to be exactly 1: if two reports came, the difference would never be 1 again and the poll
  // would fail.
  await expect.poll(pass, { interval: 5 }).toBe(1);
  return passed;
}

test.for<[string, () => void]>([
  ['a file that is written', () => write('may/old', 'new')],
  [
    'an editor that saves by renaming',
    () => {
      // Names ending in .tmp are excluded, as the last test shows, so it is the renaming onto
      // may/old that has to be noticed.
      write('may/old.tmp', 'new');
      renameSync(at('may/old.tmp'), at('may/old'));
    },
  ],
  ['a file in new folders', () => write('2026/june/new')],
  ['a deleted folder', () => rmSync(at('may'), { recursive: true })],
  [
    'many changes at once',
    () => {
      for (let index = 0; index < 300; index++) write(`many/${index}`);
    },
  ],
])('tells once of %s, after 3 seconds of quiet', async ([, change]) => {
  change();
  await expectSeen();
  expect(await expectReport()).toBeGreaterThanOrEqual(3000);
  // Nothing is left waiting, so no second report can follow.
  expect(isWaiting()).toBe(false);
});

test('sees what is written in a folder that has just taken the place of another', async () => {
  rmSync(at('may'), { recursive: true });
  write('may/new');
  await expectSeen();
  await expectReport();
  write('may/new', 'newer');
  await expectSeen();
});

// Each move changes what the look every 5 seconds finds, and so brings a report of its own. The
// write at the end shows that the returned folder is really watched again.
test('goes on when the folder comes back, also from where nothing tells of it', async () => {
  renameSync(folder, join(home, 'away'));
  await expectReport();
  renameSync(join(home, 'away'), folder);
  await expectReport();
  write('may/old', 'new');
  await expectSeen();
});

test('goes on when the folder is back as soon as its loss is told', async () => {
  // The watch has just looked for the folder, which it does every 5 seconds.
  vi.advanceTimersByTime(2000);
  write('new');
  await expectSeen();
  renameSync(folder, join(home, 'away'));
  // Runs inside the report, after the watch has tried to open the missing folder and before it can
  // look again.
  onReport = () => renameSync(join(home, 'away'), folder);
  await expectReport();
  // Reset before the second report, since renaming 'away' once more would throw.
  onReport = () => {};
  await expectReport();
  write('may/old', 'new');
  await expectSeen();
});

test('waits while a file still grows, also where the system does not tell of it', async () => {
  write('may/film');
  await expectSeen();
  // Nobody hears of what is written under another name.
  linkSync(at('may/film'), join(home, 'film'));
  let growths = 0;
  const grow = () => {
    // Adds to the same file through its second name outside of the watched folder, once for each
    // step of 500 ms. Twenty steps make 10 000 ms, so a report has to come later than that.
    if (growths < 20) appendFileSync(join(home, 'film'), 'more');
    growths++;
  };
  expect(await expectReport(grow)).toBeGreaterThan(20 * 500);
});

test('tells of a saved file while another one is written to without pause, but not of that one', async () => {
  write('log');
  const passWhileWriting = async () => {
    await expectSeen();
    appendFileSync(at('log'), 'more');
    vi.advanceTimersByTime(500);
  };
  for (let times = 0; times < 40; times++) await passWhileWriting();
  // The one report is that of beforeEach: 40 steps, or 20 seconds, of writing to the log have
  // brought none.
  expect(reports).toBe(1);
  write('may/old', 'new');
  while (reports === 1) await passWhileWriting();
  // The log is still waited for after may/old was told.
  await expectSeen();
});

test('hears nothing of excluded files and folders', async () => {
  const paths = ['.mirelo-sync', '.git/index', 'may/a.tmp', 'may/build/deep/x', 'raw/1'];
  const told = new Set<string>();
  const others = paths.map((path) => {
    mkdirSync(dirname(at(path)), { recursive: true });
    // These plain watchers show that the system has sent events from each of the folders.
    // Otherwise the silence of the watch could just mean that nothing had arrived yet.
    return watchPlainly(dirname(at(path)), () => told.add(path));
  });
  for (const path of paths) write(path);
  await expect.poll(() => told.size).toBe(paths.length);
  expect(isWaiting()).toBe(false);
  for (const other of others) other.close();
});
