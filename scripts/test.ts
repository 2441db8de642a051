import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Counts } from '../test/support/reporter.ts';
import { buildIfNeeded } from './lib/builds.ts';
import { codeChecks, runChecks } from './lib/checks.ts';
import { runWithKeyring } from './lib/keyring.ts';
import {
  age,
  browser,
  bubblewrap,
  drives,
  fileServers,
  fuse,
  goSdk,
  keyring,
  openssl,
  provide,
  provideIfPossible,
  provideMoto,
  unzip,
} from './lib/outside.ts';
import { cache, root } from './lib/project.ts';

/**
 * Runs all tests, after making ready what they need, and first checks the code itself. Arguments go to the test
 * runner, to run some tests only: `npm test -- uploads`; then the code is not checked.
 */
const args = process.argv.slice(2);
/** Of this run alone: another may go on at the same time. */
const countsFile = join(cache, `test-counts-${process.pid}.json`);
const counts: Counts = { passed: 0, failed: 0, skipped: 0 };

try {
  mkdirSync(cache, { recursive: true });
  process.env.CORVANE_TEST_COUNTS = countsFile;

  provide(browser, keyring, openssl, unzip, age, drives, fuse);
  provideIfPossible(bubblewrap);
  provideIfPossible(goSdk);
  provideIfPossible(fileServers);
  provideMoto();
  buildIfNeeded();
  const wrong = args.length ? [] : await runChecks(codeChecks);
  if (wrong.length) console.log(`\nNot in order: ${wrong.join(', ')}.`);

  const runner = join(root, 'node_modules', 'vitest', 'vitest.mjs');
  const reporters = ['--reporter=default', '--reporter=./test/support/reporter.ts'];
  const code = await runWithKeyring([process.execPath, runner, 'run', ...reporters, ...args]);
  if (existsSync(countsFile)) Object.assign(counts, JSON.parse(readFileSync(countsFile, 'utf8')));
  // A run that ended badly has failed, whatever it counted.
  if (code !== 0 && counts.failed === 0) counts.failed = 1;
  counts.failed += wrong.length;
} catch (error) {
  console.error((error as Error).message);
  counts.failed += 1;
} finally {
  rmSync(countsFile, { force: true });
}

const { passed, failed, skipped } = counts;
console.log(`\n${passed} passed, ${failed} failed${skipped ? `, ${skipped} skipped` : ''}`);
process.exitCode = failed ? 1 : 0;
