/*
 * Runs the upload dialog on real files in a temporary folder, with a chooser that notes its
 * options and answers with prepared paths. The tests share the folder, while each call of the
 * helper has its own list of opened choosers.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { UploadSelection } from '@corvane/bridge/transfers/uploads.ts';
import type { ShellWindow } from '@corvane/shell';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { showUploadDialog } from './showUploadDialog.ts';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-chosen-'));
  writeFileSync(join(folder, 'file'), '0123456789');
  mkdirSync(join(folder, 'album'));
});
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * A name that was never written gives a path that cannot be looked at; a null window means that
 * there is none to open a chooser over.
 */
function choose(names: string[], selection?: UploadSelection, window: object | null = {}) {
  const opened: unknown[] = [];
  const paths = names.map((name) => join(folder, name));
  const showOpenDialog = async ({ parent, ...options }: { parent?: unknown }) => {
    // The parent is left out, so that the tests can compare the remaining options exactly.
    opened.push(options);
    return { canceled: false as const, paths };
  };
  const shell = { dialogs: { showOpenDialog, showMessageBox: () => Promise.reject() }, userDataFolder: '' };
  const chosen = showUploadDialog({ shell, getMainWindow: () => window as ShellWindow | null }, selection);
  return { opened, chosen, paths };
}

it('tells how much was chosen, unless something cannot be looked at', async () => {
  const { chosen, paths } = choose(['file', 'album']);
  // The 10 bytes are the ten digits in 'file'; the folder adds to neither total.
  expect(await chosen).toEqual({
    canceled: false,
    filePaths: paths,
    fileNames: ['file', 'album'],
    selectedBytes: 10,
    selectedFileCount: 1,
    containsDirectory: true,
  });
  const unclear = await choose(['file', 'missing']).chosen;
  expect(unclear).toMatchObject({ fileNames: ['file', 'missing'], containsDirectory: false });
  expect(unclear).not.toHaveProperty('selectedBytes');
});

it('opens a chooser for files or for folders', async () => {
  const shared = { buttonLabel: 'Select for Upload', showHidden: true };
  // No await is needed, as the dialog runs up to its first await at once, and the chooser has
  // noted its options by then.
  expect(choose([]).opened).toEqual([{ select: 'files', title: 'Select Files to Upload', ...shared }]);
  expect(choose([], 'folders').opened).toEqual([
    { select: 'folders', title: 'Select Folders to Upload', ...shared },
  ]);
  // The cast lets a value through that the type forbids; it is refused before a chooser opens.
  const { opened, chosen } = choose([], 'both' as never);
  await expect(chosen).rejects.toThrow('Invalid upload selection type');
  expect(opened).toEqual([]);
  expect(await choose(['file'], 'files', null).chosen).toMatchObject({ canceled: true, filePaths: [] });
});
