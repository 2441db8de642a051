/*
 * Checks where a browser is looked for, and in which order, against a temporary folder of empty
 * files that pass for programs. Platform and environment are arguments, so the cases for other
 * systems run here too.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test as testAnywhere } from 'vitest';
import { findBrowser } from './findBrowser.ts';

// These make programs by their file mode, which Windows does not have.
const test = testAnywhere.skipIf(process.platform === 'win32');

let folder: string;
// A new folder for each test keeps the programs of one from being found by another.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-browsers-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/**
 * The default mode makes the file executable; 0o644 makes one that exists but cannot be run.
 */
function program(name: string, mode = 0o755): string {
  const path = join(folder, name);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, '', { mode });
  return path;
}

// Both programs lie in the same PATH folder, so only the setting can make the second one win.
test('the setting wins over PATH, by path or by name', () => {
  program('bin/google-chrome');
  const mine = program('bin/my-browser');
  const PATH = join(folder, 'bin');
  for (const CORVANE_BROWSER of [mine, 'my-browser'])
    expect(findBrowser({ platform: 'linux', env: { PATH, CORVANE_BROWSER } })).toBe(mine);
});

// A usable browser is on PATH, yet the error must come instead of a silent fallback to it.
test('a setting that names no program is said, not passed over', () => {
  program('bin/google-chrome');
  const env = { PATH: join(folder, 'bin'), CORVANE_BROWSER: join(folder, 'gone') };
  expect(() => findBrowser({ platform: 'linux', env })).toThrow(
    `CORVANE_BROWSER names "${env.CORVANE_BROWSER}"`,
  );
});

// A folder and a file without execute permission bear a browser's name earlier in PATH; both have
// to be skipped to reach the third entry.
test('PATH is searched for programs only', () => {
  mkdirSync(join(folder, 'a/google-chrome'), { recursive: true });
  program('b/google-chrome', 0o644);
  const chromium = program('c/chromium');
  const PATH = ['a', 'b', 'c'].map((name) => join(folder, name)).join(':');
  expect(findBrowser({ platform: 'linux', env: { PATH } })).toBe(chromium);
});

test('the usual places are searched after PATH', () => {
  const chrome = program('Applications/Google Chrome.app/Contents/MacOS/Google Chrome');
  expect(findBrowser({ platform: 'darwin', env: { PATH: '/nowhere', HOME: folder } })).toBe(chrome);
});

test('without a browser the error says how to get one on this system', () => {
  expect(() => findBrowser({ platform: 'win32', env: {} })).toThrow(/found none\. Install one.*winget/);
});
