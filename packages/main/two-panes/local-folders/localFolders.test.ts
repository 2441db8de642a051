/*
 * These tests drive the local-folder requests from end to end: listing a folder, opening one,
 * picking one in the dialog, and comparing one with a bucket. Each test makes its own session,
 * which `using` disposes of when the test ends. They put real files, links and odd names on the
 * disk and check the answers the window would get, along with what the session records as opened.
 */
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { startWebServer } from '../../../../test/support/webServer.ts';
import { TestComparisons } from '../testComparisons.ts';
import { ChosenFolders } from './chosenFolders.ts';

const keys = { accessKeyId: 'a', secretAccessKey: 'b' };

test('shows a folder with its folders first, and without links', async () => {
  using session = new TestComparisons(keys);
  // Listing has to work without a sign-in, so the session is signed out before the first request.
  session.signOut();
  const { api, folder } = session;
  const modifiedAt = new Date('2020-01-02T03:04:05.678Z');
  session.write('b.txt', '12345', modifiedAt);
  session.write('.hidden', '');
  mkdirSync(join(folder, 'sub'));
  // This link leads back to the folder itself and must be absent from the list below. The type
  // 'junction' matters on Windows alone, where it needs no special rights.
  symlinkSync(folder, join(folder, 'link'), 'junction');
  const link = `${folder}-link`;
  symlinkSync(folder, link, 'junction');
  // Asked for by a link, the folder is answered by its real path, and the keys of its entries are
  // built on that path too.
  expect(await api.tier4ListLocalFolder({ folderPath: link })).toEqual({
    success: true,
    folderPath: folder,
    parentPath: dirname(folder),
    objects: [
      { key: join(folder, 'sub'), name: 'sub', size: 0, isFolder: true, lastModified: expect.any(String) },
      {
        key: join(folder, '.hidden'),
        name: '.hidden',
        size: 0,
        isFolder: false,
        lastModified: expect.any(String),
      },
      {
        key: join(folder, 'b.txt'),
        name: 'b.txt',
        size: 5,
        isFolder: false,
        lastModified: modifiedAt.toISOString(),
      },
    ],
  });
  expect(await api.tier4ListLocalFolder({ folderPath: join(folder, 'b.txt') })).toEqual({
    success: false,
    error: 'Choose a real local directory',
  });
  // The system would run a program.
  for (const folderPath of [link, join(folder, 'b.txt')]) await api.tier4OpenLocalFolder({ folderPath });
  // The link arrives as the real folder, and the request for a file adds nothing.
  expect(session.opened).toEqual([folder]);
});

test.runIf(process.platform === 'linux')(
  'a name that is no UTF-8 hides no other files, and is named',
  async () => {
    // No other failure comes first.
    const silent = await startWebServer({ content: '' });
    silent.always = { isSilent: true };
    using session = new TestComparisons(keys, silent.origin);
    const { api, folder: localPath } = session;
    session.write('fine', '');
    // The byte 0xe9 starts a sequence of three in UTF-8, so at the end of a name it is invalid. A
    // string could not carry it, which is why the path is a buffer.
    writeFileSync(Buffer.concat([Buffer.from(join(localPath, 'caf')), Buffer.from([0xe9])]), '');
    const shown = await api.tier4ListLocalFolder({ folderPath: localPath });
    expect(shown).toMatchObject({ success: true, objects: [{ name: 'caf\uFFFD' }, { name: 'fine' }] });
    expect(await api.tier4CompareLocalS3({ localPath, bucket: 'photos', localIsSource: true })).toMatchObject(
      {
        error: 'The name of “caf\uFFFD” is not written in UTF-8. Rename it, and compare again.',
      },
    );
  },
);

test('shows folders outside the user’s own once they were chosen, also after a restart', async () => {
  using session = new TestComparisons(keys);
  const { api } = session;
  const open = (folderPath: string) => api.tier4ListLocalFolder({ folderPath });
  const outside = process.platform === 'win32' ? 'C:\\Windows' : '/usr';
  const inside = join(outside, process.platform === 'win32' ? 'System32' : 'share');
  const refused = { success: false, error: expect.stringContaining('Choose it in the folder dialog') };
  expect(await open(inside)).toEqual(refused);
  expect(await api.tier4OpenLocalFolder({ folderPath: inside })).toEqual(refused);
  expect(await api.tier4ShowFolderDialog()).toEqual({ success: true, canceled: true });
  session.chosen = inside;
  expect(await api.tier4ShowFolderDialog()).toEqual({ success: true, canceled: false, folderPath: inside });
  // A fresh instance over the same shell stands in for the restart: the choice must come from what
  // the shell keeps, not from the memory of the first instance.
  expect(await new ChosenFolders(session.shell).resolve(inside, 'write')).toBe(inside);
  const shown = await open(inside);
  expect(shown).toMatchObject({ success: true, folderPath: inside });
  // Choosing a folder does not open up its parent, so no way upwards is offered.
  expect(shown).not.toHaveProperty('parentPath', expect.any(String));
  expect(await open(outside)).toEqual(refused);
  const pair = { localPath: outside, bucket: 'photos', localIsSource: true };
  expect(await api.tier4CompareLocalS3(pair)).toMatchObject(refused);
});
