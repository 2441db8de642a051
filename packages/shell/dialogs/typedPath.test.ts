/*
 * Passes the path rules and the home folder in, so that both systems are checked on whatever
 * machine runs this.
 */
import { posix, win32 } from 'node:path';
import { expect, it } from 'vitest';
import { readTypedPath } from './typedPath.ts';

// `~backup` stays an ordinary name, because `~` means home only alone or before a separator.
it.each([
  ['/etc', '/etc'],
  ['../c', '/a/c'],
  ['~', '/home/me'],
  ['~/x', '/home/me/x'],
  ['~backup', '/a/b/~backup'],
])('reads %j as %j', (typed, path) => {
  expect(readTypedPath(typed, '/a/b', posix, '/home/me')).toBe(path);
});

it.each([
  ['d:', 'd:\\'],
  ['"C:\\My files\\x.txt" ', 'C:\\My files\\x.txt'],
  ['~/x', 'C:\\Users\\me\\x'],
  ['x\\y', 'C:\\a\\x\\y'],
  ['\\\\server\\share', '\\\\server\\share\\'],
])('reads %j as %j on Windows', (typed, path) => {
  expect(readTypedPath(typed, 'C:\\a', win32, 'C:\\Users\\me')).toBe(path);
});
