/*
 * Checks the preview of a run against real temporary folders: its counts, its cut-off sample, its
 * estimates and its errors. `preview` asks for it without running anything, and `folder.run()` in
 * between gives the store something to compare with.
 */
import { mkdirSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestFolder } from '../scan/testFolder.ts';
import { dryRunProfile } from './dryRunProfile.ts';

const preview = ({ store, profile }: TestFolder) =>
  dryRunProfile(store, profile, new AbortController().signal);

test('says what the first run would do, and later ones, and changes nothing', async () => {
  const folder = new TestFolder(temporaryFolder());
  // The names run from 10 to 39. With two digits each, their order as text is also their order as
  // numbers, which the sample and the folder listing below rely on.
  const names = Array.from({ length: 30 }, (_, index) => `${index + 10}`);
  for (const name of names) folder.write(name, '1234', new Date());
  mkdirSync(join(folder.path, 'empty'));
  const upload = (relPath: string, size = 4) => ({ relPath, size, action: 'upload' });
  // The empty folder counts as an upload of 0 bytes: 30 files and 1 folder make 31, and 30 times 4
  // bytes make 120. The sample ends at 25 entries, the folder and 24 files. Without earlier runs
  // there is no speed to estimate a time from.
  expect(await preview(folder)).toEqual({
    profileId: folder.profile.id,
    ok: true,
    filesToUpload: 31,
    filesToDelete: 0,
    bytesToUpload: 120,
    truncated: false,
    sample: [upload('empty/', 0), ...names.slice(0, 24).map((name) => upload(name))],
    costEstimate: expect.objectContaining({ region: 'us-east-1', bytes: 120, fileCount: 31 }),
    estimatedSeconds: null,
  });
  expect(readdirSync(folder.path)).toEqual([...names, 'empty']);
  expect(folder.store.hashCaches.countHashEntries(folder.profile.id)).toBe(0);

  await folder.run();
  expect(await preview(folder)).toMatchObject({ filesToUpload: 0, sample: [], estimatedSeconds: 0 });
  rmSync(join(folder.path, '10'));
  expect(await preview(folder)).toMatchObject({
    filesToDelete: 1,
    sample: [{ relPath: '10', size: 0, action: 'delete' }],
  });
});

test('says why it cannot tell', async () => {
  const folder = new TestFolder(temporaryFolder());
  folder.write('file');
  await folder.run();
  // The folder is now empty though a file is known in it, which is taken for a missing drive and
  // not for a deletion.
  rmSync(join(folder.path, 'file'));
  await expect(preview(folder)).rejects.toThrow('The drive or network share may not be mounted');
  rmSync(folder.path, { recursive: true });
  await expect(preview(folder)).rejects.toThrow(`Folder not found: ${folder.path}`);
});
