/*
 * Checks the notes that syncMetadata makes for a real file: their exact set, the mode only where
 * the profile asks for it, and the way out when time or file is missing.
 */
import { hash } from 'node:crypto';
import { chmodSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { expect, it } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { syncMetadata } from './syncMetadata.ts';

it('notes who has synced a file, and what that was like', async () => {
  const absolutePath = join(temporaryFolder(), 'note');
  writeFileSync(absolutePath, '');
  chmodSync(absolutePath, 0o640);
  // Date cuts off the fraction of the default time: 678.9 milliseconds are noted as .678.
  const noteOf = (preserveFileMetadata: boolean, mtimeMs = 1_767_323_045_678.9) =>
    syncMetadata(
      { deviceId: 'd1', profile: { id: 'p1', s3Prefix: 'copy', preserveFileMetadata } as FolderSyncProfile },
      { relPath: 'note', absolutePath, mtimeMs, md5: 'aa' },
    );
  const note = {
    'device-id': 'd1',
    'profile-id': 'p1',
    'local-mtime': '2026-01-02T03:04:05.678Z',
    'content-md5': 'aa',
    'mirelo-key': hash('md5', 'copy/note'),
  };
  expect(await noteOf(false)).toEqual(note);
  // Octal: 100000 marks an ordinary file, 640 is what chmod has set.
  expect(await noteOf(true)).toEqual({ ...note, 'posix-mode': '100640' });

  // As some network drives tell it.
  for (const time of [0, Number.NaN, Number.POSITIVE_INFINITY]) {
    const { 'local-mtime': noted } = await noteOf(false, time);
    expect(Math.abs(Date.now() - Date.parse(noted!))).toBeLessThan(60_000);
  }
  // With the file gone its mode cannot be read, and is left out without an error.
  rmSync(absolutePath);
  expect(await noteOf(true)).toEqual(note);
});
