/*
 * Runs the settings store on real files in a temporary folder that is new for each test. Most
 * tests change values through one store, then read the JSON file directly or open a second store
 * on it, since a store reads its file only when it is opened. The others check what is refused
 * without touching the disk, and that a failed write leaves both file and memory as they were.
 */
import { execFileSync } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSettingsStore } from './settingsStore.ts';

interface Settings {
  version: number;
  theme?: string;
  recent?: { name: string; at?: Date }[];
}

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/**
 * The folder `data` does not exist at first: the first write makes it. Without defaults, opening
 * writes nothing.
 */
const open = (defaults?: Partial<Settings>) =>
  openSettingsStore<Settings>(join(folder, 'data'), 'window', defaults ? { defaults } : {});
const onDisk = (path: string) => JSON.parse(readFileSync(path, 'utf8'));

test('values are on disk at once, and the next opening has them', () => {
  const store = open();
  expect(existsSync(store.path)).toBe(false);
  store.set('theme', 'dark');
  // The values are merged into those already there, so the theme set before stays.
  store.set({ version: 2, recent: [{ name: 'photos' }] });
  const values = { version: 2, theme: 'dark', recent: [{ name: 'photos' }] };
  expect([onDisk(store.path), open().all()]).toEqual([values, values]);

  store.delete('theme');
  expect([store.has('theme'), store.get('theme')]).toEqual([false, undefined]);
  expect(onDisk(store.path)).toEqual({ version: 2, recent: [{ name: 'photos' }] });
  // Each write goes through a temporary file beside the target; none may be left over.
  expect(readdirSync(join(folder, 'data'))).toEqual(['window.json']);
});

test('defaults are on disk from the first opening, fill gaps, and come back with clear', () => {
  const store = open({ version: 1 });
  expect(onDisk(store.path)).toEqual({ version: 1 });
  store.set({ version: 3, theme: 'dark' });
  // Stored values win over defaults: version stays 3, and only the missing `recent` is filled in.
  // As a file exists, this opening does not write.
  expect(open({ version: 1, recent: [] }).all()).toEqual({ version: 3, theme: 'dark', recent: [] });
  // Goes back to the defaults this store was opened with, so the theme goes and the version is 1
  // again.
  store.clear();
  expect([store.all(), onDisk(store.path)]).toEqual([{ version: 1 }, { version: 1 }]);
});

test('neither a value set nor a value got is shared with the store', () => {
  const recent = [{ name: 'photos' }];
  const store = open();
  store.set('recent', recent);
  // The store keeps what it parsed back from the written JSON, so the caller's array is no longer
  // tied to it. `get` and `all` hand out clones.
  recent.push({ name: 'changed' });
  store.get('recent')!.push({ name: 'changed' });
  store.all().recent!.push({ name: 'changed' });
  expect(store.get('recent')).toEqual([{ name: 'photos' }]);
});

test('names that every object has are ordinary keys', () => {
  const store = openSettingsStore<Record<string, string>>(folder, 'names');
  // Only own properties count; a plain lookup would find the functions that objects inherit.
  expect([store.get('constructor'), store.has('toString')]).toEqual([undefined, false]);
  // As a computed key this makes an own property instead of setting the prototype, so it reaches
  // the file. The dot in the other name is no path: the key stays flat.
  store.set('__proto__', 'a.b');
  store.set('a.b', 'dotted');
  expect(openSettingsStore<Record<string, string>>(folder, 'names').get('__proto__')).toBe('a.b');
  expect(onDisk(store.path)['a.b']).toBe('dotted');
});

// The first two are not JSON; the last two are, but hold no object. The error comes before the
// defaults would be written, so the content survives.
test.each(['', '{"version": 1, "secret', '[1]', 'null'])('a damaged file stays as it is: %j', (content) => {
  const path = join(folder, 'window.json');
  writeFileSync(path, content);
  const opening = () => openSettingsStore(folder, 'window', { defaults: { version: 1 } });
  expect(opening).toThrow(`The settings file ${path} is damaged.`);
  expect(readFileSync(path, 'utf8')).toBe(content);
});

// A name starts with a letter, digit or underscore, and dots and hyphens may follow. Separators
// and colons are out, so the path stays in the folder.
test.each(['', '.', '..', '../other', 'a/b', 'a\\b', '/etc/x', 'C:x'])('the name %j is refused', (name) => {
  expect(() => openSettingsStore(folder, name, { defaults: { version: 1 } })).toThrow('cannot name');
});

test.skipIf(process.platform === 'win32')('only the owner can read the file, whatever it was before', () => {
  const store = open({ version: 1 });
  expect(statSync(store.path).mode & 0o777).toBe(0o600);
  chmodSync(store.path, 0o644);
  // The write puts a new file with mode 0600 in the place of the old one, so the wider mode does
  // not carry over.
  store.set('theme', 'dark');
  expect(statSync(store.path).mode & 0o777).toBe(0o600);
});

test.skipIf(process.platform === 'win32')(
  'a write that the disk cuts short leaves the old values',
  () => {
    const store = open({ version: 1, theme: 'dark' });
    // Runs in a child process, because the limit holds for a whole process. The value in memory
    // changes only after the file was replaced, so `get` still gives "dark" after the error.
    const script = `
    import { openSettingsStore } from ${JSON.stringify(import.meta.resolve('./settingsStore.ts'))};
    const store = openSettingsStore(${JSON.stringify(join(folder, 'data'))}, 'window');
    try { store.set('theme', 'x'.repeat(100_000)); } catch (error) { console.log(error.code, store.get('theme')); }`;
    // The limit on a file's size cuts a write off in its middle, as a full disk does.
    const limited = [
      '-c',
      `trap '' XFSZ; ulimit -f 8; exec "$@"`,
      'sh',
      process.execPath,
      '--input-type=module',
    ];
    expect(String(execFileSync('sh', [...limited, '--eval', script]))).toBe('EFBIG dark\n');
    expect(onDisk(store.path)).toEqual({ version: 1, theme: 'dark' });
    // The half-written temporary file was removed when the write failed.
    expect(readdirSync(join(folder, 'data'))).toEqual(['window.json']);
  },
  30_000,
);
