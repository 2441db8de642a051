/*
 * Checks one-word, separated, mail-like, blank and non-Latin names; "team.photo-archive" takes its
 * first and last word.
 */
import { expect, test } from 'vitest';
import { profileInitials } from './profileInitials.ts';

test.each([
  ['', ''],
  ['default', 'DE'],
  ['team.photo-archive', 'TA'],
  [' maria_k@example.com ', 'MK'],
  ['- x', 'X'],
  ['写真 部', '写部'],
])('the initials of "%s" are "%s"', (name, initials) => {
  expect(profileInitials(name)).toBe(initials);
});
