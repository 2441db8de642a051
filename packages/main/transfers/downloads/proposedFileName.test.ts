/*
 * Checks the names offered for saving against each system's forbidden characters, reserved names
 * and length limits.
 */
import { expect, it } from 'vitest';
import { proposedFileName } from './proposedFileName.ts';

// Linux counts bytes: 125 times two plus four for `.jpg` make 254, and one more letter would make
// 256. In the last row the cut leaves a dot at the end, which has to go as well.
it.each([
  ['2026/summer trip.jpg', 'linux', 'summer trip.jpg'],
  ['folder/', 'linux', 'folder'],
  ['/', 'linux', 'download'],
  ['a/..', 'linux', '_..'],
  ['a/what: "this"?.txt', 'linux', 'what: "this"?.txt'],
  ['a/what: "this"?.txt', 'win32', 'what_ _this__.txt'],
  ['a\\..\\b. ', 'win32', 'a_.._b'],
  ['nul.txt', 'win32', '_nul.txt'],
  ['x'.repeat(255), 'linux', 'x'.repeat(255)],
  [`${'ü'.repeat(200)}.jpg`, 'linux', `${'ü'.repeat(125)}.jpg`],
  [`${'ü'.repeat(200)}.jpg`, 'win32', `${'ü'.repeat(200)}.jpg`],
  [`${'ü'.repeat(600)}.jpg`, 'darwin', `${'ü'.repeat(251)}.jpg`],
  [`${'👩‍👩‍👧‍👦'.repeat(30)}.jpg`, 'linux', `${'👩‍👩‍👧‍👦'.repeat(10)}.jpg`],
  [`${'x'.repeat(254)}. ${'x'.repeat(50)}`, 'win32', 'x'.repeat(254)],
] as const)('%s on %s', (key, platform, name) => {
  expect(proposedFileName(key, undefined, platform)).toBe(name);
});

// The last eight characters of the id, `ab+cd/ef`, become `ab_cd_ef`.
it.each([
  ['reports/q3.pdf', 'linux', 'q3_vab_cd_ef.pdf'],
  ['a/README', 'linux', 'README_vab_cd_ef'],
  ['/', 'linux', 'download_vab_cd_ef'],
  ['a/nul.txt', 'win32', 'nul_vab_cd_ef.txt'],
  [`${'ü'.repeat(200)}.jpg`, 'linux', `${'ü'.repeat(120)}_vab_cd_ef.jpg`],
] as const)('a past version of %s on %s', (key, platform, name) => {
  expect(proposedFileName(key, 'xyzab+cd/ef', platform)).toBe(name);
});
