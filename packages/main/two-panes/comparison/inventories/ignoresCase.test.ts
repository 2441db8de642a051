import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../../test/support/temporaryFolder.ts';
import { ignoresCase } from './ignoresCase.ts';

test('a folder ignores case when a file is found by its name in other letters', async () => {
  const folder = temporaryFolder();
  expect(await ignoresCase(folder, [{ realName: '1' }], 'linux')).toBe(false);
  expect(await ignoresCase(folder, [], 'win32')).toBe(true);
  for (const name of ['1', 'Two.jpg', 'tWO.JPG']) writeFileSync(join(folder, name), '');
  // The other name is found, though it was not listed: that of a disk on which both are the same file, with any numbers.
  const listed = [{ realName: '1' }, { realName: 'Two.jpg' }];
  expect(await ignoresCase(folder, listed)).toBe(true);
  expect(await ignoresCase(folder, [...listed, { realName: 'tWO.JPG' }])).toBe(false);
});
