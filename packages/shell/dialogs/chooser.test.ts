/*
 * Checks the chooser's answers against a real temporary folder, without a window or a page. The
 * folder holds `Photos`, `phone.txt` with five bytes and `.hidden`, and the tests share it: what
 * one of them makes in it is there for those after it. `settle` stands for the end of the dialog,
 * so a test that cares about the choice collects its calls.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Choice, chooserRequests, findStart } from './chooser.ts';
import type { ChooserContent } from './messages.ts';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-chooser-'));
  mkdirSync(join(folder, 'Photos'));
  writeFileSync(join(folder, 'phone.txt'), '12345');
  writeFileSync(join(folder, '.hidden'), '');
});
afterAll(() => rmSync(folder, { recursive: true }));

function chooser(select: ChooserContent['select'], settle: (choice?: Choice) => void = () => {}) {
  return chooserRequests(select, undefined, settle);
}

it('lists a folder: links as what they lead to, nothing that is no file, what is hidden by name', async () => {
  // A folder of its own, so that the listing holds nothing but what is made here.
  const linked = join(folder, 'linked');
  mkdirSync(linked);
  symlinkSync('../Photos', join(linked, 'to folder'));
  symlinkSync('../phone.txt', join(linked, 'to file'));
  symlinkSync('nowhere', join(linked, 'to nowhere'));
  writeFileSync(join(linked, '.dot'), '');
  // A pipe is neither file nor folder, so it must be missing from the lists below.
  if (process.platform !== 'win32') execFileSync('mkfifo', [join(linked, 'pipe')]);
  const { list, details } = chooser('files');
  const listing = await list(linked);
  expect(listing).toMatchObject({ state: 'listed', folders: ['to folder'] });
  // A link that leads nowhere is still listed, as a file.
  expect((listing as { files: string[] }).files.sort()).toEqual(['.dot', 'to file', 'to nowhere']);
  expect((listing as { hidden: string[] }).hidden).toEqual(process.platform === 'win32' ? [] : ['.dot']);
  // Details come in the order of the names asked for, with null where there are none. The 5 is the
  // length of `12345` in phone.txt, so the link was followed.
  expect(await details({ folder: linked, names: ['to nowhere', 'to file'] })).toMatchObject([
    null,
    { size: 5 },
  ]);
  expect(await list(join(folder, 'gone'))).toEqual({ state: 'gone' });
});

it('begins where it was told to, as far as that exists', async () => {
  const start = (path: string, saving = false) => findStart(path, folder, saving);
  expect(await start('')).toEqual({ folder });
  expect(await start(join(folder, 'Photos'))).toEqual({ folder: join(folder, 'Photos') });
  expect(await start(join(folder, 'phone.txt'))).toEqual({ folder, name: 'phone.txt' });
  // Neither `gone` nor `deeper` exists, so the search climbs to the nearest folder that does and
  // keeps only the last part as the name.
  expect(await start(join(folder, 'gone', 'deeper', 'x.txt'))).toEqual({ folder, name: 'x.txt' });
  expect(await start('report.csv', true)).toEqual({ folder, name: 'report.csv' });
  // A file may be saved under the name that a folder has; only a separator at the end means the folder.
  expect(await start(join(folder, 'Photos'), true)).toEqual({ folder, name: 'Photos' });
  expect(await start(join(folder, 'Photos', '/'), true)).toEqual({ folder: join(folder, 'Photos') });
});

it('finds and completes typed paths', async () => {
  const { complete, find } = chooser('file');
  const typed = (text: string) => ({ folder, typed: text });
  expect(await complete(typed('ph'))).toBe(join('Photos', '/'));
  // Letter case does not count, and a folder goes before a file: `pho` fits both Photos and
  // phone.txt. With one letter more, only the file is left.
  expect(await complete(typed('pho'))).toBe(join('Photos', '/'));
  expect(await complete(typed('phon'))).toBe('phone.txt');
  expect(await complete(typed(''))).toBeNull();
  expect(await find(typed('Photos'))).toEqual({ folder: join(folder, 'Photos') });
  expect(await find(typed('phone.txt'))).toEqual({ folder, name: 'phone.txt' });
  expect(await find(typed('new.txt'))).toBeNull();
  expect(await chooser('save').find(typed('new.txt'))).toEqual({ folder, name: 'new.txt' });
  // A new file may be named, but the folder around it has to exist.
  expect(await chooser('save').find(typed('gone/new.txt'))).toBeNull();
});

it('names a file to save only when nothing speaks against it', async () => {
  const choices: (Choice | undefined)[] = [];
  const { save } = chooser('save', (choice) => choices.push(choice));
  const ask = (name: string, replace = false) => save({ folder, name, extensions: ['txt'], replace });
  // The extension is added before the look at the disk, so `phone` meets the existing phone.txt.
  expect(await ask('phone')).toEqual({ exists: 'phone.txt' });
  expect(await ask('a/b')).toEqual({ refused: expect.stringContaining('“/”') });
  // Even with `replace` set, a folder is not something to write over.
  expect(await save({ folder, name: 'Photos', extensions: [], replace: true })).toEqual({
    refused: expect.stringContaining('is a folder'),
  });
  expect(await save({ folder: join(folder, 'gone'), name: 'x', extensions: [], replace: false })).toEqual({
    refused: expect.stringContaining('not there'),
  });
  // Neither a refusal nor the question about an existing file ends the dialog.
  expect(choices).toEqual([]);
  // The array's parts are awaited one after another, which fixes the order of the choices below.
  expect([await ask('phone', true), await ask('new')]).toEqual(['saved', 'saved']);
  expect(choices.map((choice) => choice?.paths)).toEqual([
    [join(folder, 'phone.txt')],
    [join(folder, 'new.txt')],
  ]);
});

it('makes a folder, or says why not', async () => {
  const { makeFolder } = chooser('folder');
  expect(await makeFolder({ folder, name: 'New' })).toEqual({ folder: join(folder, 'New') });
  expect(existsSync(join(folder, 'New'))).toBe(true);
  expect(await makeFolder({ folder, name: 'New' })).toEqual({ refused: 'There is a “New” already.' });
  expect(await makeFolder({ folder, name: '..' })).toEqual({ refused: expect.any(String) });
});
