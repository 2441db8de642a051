/*
 * Runs the watch against real files in temporary folders and compares the list of what its
 * listener was told. The tests marked concurrent wait in real time, so they overlap to save
 * minutes of quiet periods and gaps. The last one replaces the clock and the timers of the whole
 * process, and so must not run beside them.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { appendFileSync, copyFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { FileWatch, lookOf, lookPatiently } from './fileWatch.ts';

const patience = { timeout: 15_000 };

/** Watches a new file, and collects what is told. */
async function watchFile({ onTestFinished }: Pick<TestContext, 'onTestFinished'>) {
  const path = join(temporaryFolder(), 'notes.txt');
  writeFileSync(path, 'first');
  const told: string[] = [];
  const listener = { onSaved: () => told.push('saved'), onGone: () => told.push('gone') };
  // The look is taken after the first write, so that text counts as known and is not told as
  // saved.
  const watch = new FileWatch(path, await lookOf(path), listener);
  onTestFinished(() => watch.close());
  return { path, told };
}

type WayOfSaving = [way: string, save: (path: string) => void];

/** A real editor, where there is one. */
const vim: WayOfSaving[] =
  spawnSync('vim', ['--version']).status === 0
    ? [['by vim', (path) => execFileSync('vim', ['-es', '-c', '%s/$/./', '-c', 'wq', path])]]
    : [];

test.concurrent.for<WayOfSaving>([
  ['in place', (path) => writeFileSync(path, 'other')],
  [
    'by way of a new file',
    (path) => {
      writeFileSync(`${path}.new`, 'other');
      renameSync(`${path}.new`, path);
    },
  ],
  [
    'after a backup',
    (path) => {
      renameSync(path, `${path}~`);
      writeFileSync(path, 'other');
    },
  ],
  [
    'after a copy and a deletion',
    (path) => {
      copyFileSync(path, `${path}.bak`);
      rmSync(path);
      writeFileSync(path, 'other');
    },
  ],
  ...vim,
])('a file that is saved %s is noticed each time, and once', async ([, save], context) => {
  const { expect } = context;
  const { path, told } = await watchFile(context);
  // "first" and "other" are both five bytes long, so in the cases that write "other" the size
  // never gives a save away, only the times do. In the second round even the text stays the same.
  for (const times of [1, 2]) {
    save(path);
    await expect.poll(() => told, patience).toEqual(Array(times).fill('saved'));
  }
});

test.concurrent('a file that grows is told when nobody writes to it any more', async (context) => {
  const { expect } = context;
  const { path, told } = await watchFile(context);
  const grow = setInterval(() => appendFileSync(path, 'more'), 100);
  const begun = performance.now();
  // An append every 100 ms restarts the quiet second again and again. After 2.5 seconds a watch
  // that counted from the first change would have told long ago.
  await expect.poll(() => performance.now() - begun, patience).toBeGreaterThan(2500);
  clearInterval(grow);
  expect(told).toEqual([]);
  await expect.poll(() => told, patience).toEqual(['saved']);
});

test.concurrent('a file that is deleted is gone, and can come back', async (context) => {
  const { expect } = context;
  const { path, told } = await watchFile(context);
  rmSync(path);
  await expect.poll(() => told, patience).toEqual(['gone']);
  // Since the file was told as gone, the known look is empty, so any file at this path differs
  // from it and is told after a quiet second.
  writeFileSync(path, 'back');
  await expect.poll(() => told, patience).toEqual(['gone', 'saved']);
});

test.concurrent('a file that is away while its program saves it is waited for', async ({ expect }) => {
  const path = join(temporaryFolder(), 'notes.txt');
  // Not awaited, so the looking begins while there is no file. As the folder exists, it tries
  // again every 200 ms, and the write below falls into one of those pauses.
  const looking = lookPatiently(path);
  expect(await lookOf(path)).toBeUndefined();
  writeFileSync(path, 'back');
  expect(await looking).toMatchObject({ size: 4 });
});

test('a file that was being written when the computer went to sleep is not taken for a saved one', async (context) => {
  const { expect, onTestFinished } = context;
  // `setImmediate` stays real, as `pass` needs it to let file system calls finish while the clock
  // stands still.
  vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { path, told } = await watchFile(context);
  /** Lets time pass until the next look, and waits for that. */
  const pass = async (time: number) => {
    vi.advanceTimersByTime(time);
    // A look sets its next timer as its last step. No timer at all therefore means that a look is
    // still under way.
    while (vi.getTimerCount() === 0) await new Promise(setImmediate);
  };
  await pass(0);
  appendFileSync(path, ' half');
  await pass(500);
  // The hour exceeds the longest pause of 10 seconds, so this look starts the quiet time anew,
  // although the file has not changed since the look before.
  await pass(3_600_000);
  expect(told).toEqual([]);
  // Five looks 200 ms apart add up to the 1000 ms of quiet, so the fifth one tells.
  for (let time = 0; time < 1000; time += 200) await pass(200);
  expect(told).toEqual(['saved']);
});
