/*
 * Checks how a folder is found to ignore case: by the system's habit without a usable name, and
 * otherwise by looking for a file under its name in swapped case.
 */
import { linkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { ignoresCase } from './ignoresCase.ts';

test('a folder ignores case when a file is found by its name in other letters', async () => {
  const folder = temporaryFolder();
  expect(await ignoresCase(folder, [{ realName: '1' }], 'linux')).toBe(false);
  expect(await ignoresCase(folder, [], 'win32')).toBe(true);
  for (const name of ['1', 'one', 'Two.jpg']) writeFileSync(join(folder, name), '');
  // A second name of the same file looks the same on every disk.
  linkSync(join(folder, 'Two.jpg'), join(folder, 'tWO.JPG'));
  expect(await ignoresCase(folder, [{ realName: '1' }, { realName: 'Two.jpg' }])).toBe(true);
  writeFileSync(join(folder, 'ONE'), '');
  // Here "one" and "ONE" are two files, so finding the second proves nothing about the disk.
  if (process.platform === 'linux') expect(await ignoresCase(folder, [{ realName: 'one' }])).toBe(false);
});
