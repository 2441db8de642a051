import { execFileSync, spawnSync } from 'node:child_process';
import { appendFileSync, copyFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { FileWatch, lookAt } from './fileWatch.ts';

const patience = { timeout: 15_000 };

/** Watches a new file, and collects what is told. */
async function watchFile({ onTestFinished }: Pick<TestContext, 'onTestFinished'>) {
  const path = join(temporaryFolder(), 'notes.txt');
  writeFileSync(path, 'first');
  const told: string[] = [];
  const watch = new FileWatch(path, await lookAt(path), {
    onSaved: () => told.push('saved'),
    onGone: () => told.push('gone'),
  });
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
  writeFileSync(path, 'back');
  await expect.poll(() => told, patience).toEqual(['gone', 'saved']);
});
