/*
 * Checks that the paths run from the root, drive or network share down to the folder, each one
 * extending the last.
 */
import { expect, it } from 'vitest';
import { partsOf } from './parts.ts';

it.each([
  ['/', ['/']],
  ['/home/me', ['/', '/home', '/home/me']],
  ['/odd\\name', ['/', '/odd\\name']],
  ['C:\\', ['C:\\']],
  ['C:\\Users\\me', ['C:\\', 'C:\\Users', 'C:\\Users\\me']],
  ['\\\\server\\share\\x', ['\\\\server\\share\\', '\\\\server\\share\\x']],
])('leads to %j by %j', (folder, parts) => {
  expect(partsOf(folder).map((part) => part.folder)).toEqual(parts);
});
