import { expect, it } from 'vitest';
import { proposedFileName } from './proposedFileName.ts';

it.each([
  ['2026/summer trip.jpg', 'linux', 'summer trip.jpg'],
  ['folder/', 'linux', 'folder'],
  ['/', 'linux', 'download'],
  ['a/..', 'linux', '_..'],
  ['a/what: "this"?.txt', 'linux', 'what: "this"?.txt'],
  ['a/what: "this"?.txt', 'win32', 'what_ _this__.txt'],
  ['a\\..\\b. ', 'win32', 'a_.._b'],
  ['nul.txt', 'win32', '_nul.txt'],
  [`${'ü'.repeat(200)}.jpg`, 'linux', `${'ü'.repeat(118)}.jpg`],
] as const)('%s on %s', (key, platform, name) => {
  expect(proposedFileName(key, platform)).toBe(name);
});
