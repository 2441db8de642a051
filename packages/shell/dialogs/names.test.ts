/*
 * Checks nameProblem and withExtension against tables. A row of the first gives a name and whether
 * Linux, macOS and Windows accept it; a row of the second gives a name, a filter's extensions and
 * the name that is saved.
 */
import { expect, it } from 'vitest';
import { nameProblem, withExtension } from './names.ts';

it.each([
  // name, Linux, Mac, Windows
  ['report 2.txt', true, true, true],
  ['it\'s "a" file: 🙂?\n', true, true, false],
  ['', false, false, false],
  ['..', false, false, false],
  ['a/b', false, false, false],
  ['a\\b', true, true, false],
  ['a\0b', false, false, false],
  ['report.', true, true, false],
  ['aux.txt', true, true, false],
  ['COM1', true, true, false],
  ['auxiliary', true, true, true],
  ['x'.repeat(256), false, false, false],
  // 200 letters of two bytes each
  ['ü'.repeat(200), false, true, true],
])('knows which system can have a file named %j', (name, linux, mac, windows) => {
  // The platform is passed in, so the three verdicts do not depend on the system that runs the
  // tests.
  const isPossible = (platform: NodeJS.Platform) => nameProblem(name, platform) === undefined;
  expect([isPossible('linux'), isPossible('darwin'), isPossible('win32')]).toEqual([linux, mac, windows]);
});

it.each([
  ['report', ['txt', 'md'], 'report.txt'],
  ['report.md', ['txt'], 'report.md'],
  ['Dr. Who', ['txt'], 'Dr. Who.txt'],
  ['report.', ['txt'], 'report.txt'],
  ['.profile', ['txt'], '.profile'],
  ['report', ['*'], 'report'],
  ['report', [], 'report'],
])('saves %j with the extensions %j as %j', (name, extensions, saved) => {
  // "Dr. Who" gains ".txt" because an extension may hold no space.
  expect(withExtension(name, extensions)).toBe(saved);
});
