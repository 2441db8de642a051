/*
 * Fills a real ext4 drive to check that a failed replacement, synchronous or not, costs neither
 * the current file nor its backup. Two writes come first, so that "second" is in place and "first"
 * is its backup.
 */
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { canMakeExt4Drives, Ext4Drive } from '../../../test/support/ext4Drive.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { readNewest, replaceWithBackup, replaceWithBackupNow } from './generations.ts';

const textOf = (content: string) => JSON.stringify({ content: content.repeat(5000) });

test.runIf(canMakeExt4Drives).each([
  ['at once', async (path: string, text: string) => replaceWithBackupNow(path, text)],
  ['meanwhile', replaceWithBackup],
])('a file that is replaced %s on a full disk keeps its backup, too', async (_, replace) => {
  using drive = new Ext4Drive(temporaryFolder(), 16);
  const path = join(drive.path, 'settings.json');
  await replace(path, textOf('first'));
  await replace(path, textOf('second'));
  drive.fill();
  await expect(replace(path, textOf('third'))).rejects.toThrow('ENOSPC');
  expect(readFileSync(path, 'utf8')).toBe(textOf('second'));
  // With the file gone, readNewest has to fall back to the backup, which a cut-off copy of
  // "second" would have spoiled.
  rmSync(path);
  expect(JSON.stringify(readNewest(path, JSON.parse, 'test'))).toBe(textOf('first'));
});
