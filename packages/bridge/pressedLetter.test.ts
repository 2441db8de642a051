/*
 * Checks when the written letter counts and when the key's place does.
 */
import { expect, it } from 'vitest';
import { pressedLetter } from './pressedLetter.ts';

// The comma is ASCII, so "KeyW" is not consulted; "é" is not, but "Digit2" fails the pattern for
// letter keys.
it.each([
  ['an English keyboard', 'K', 'KeyK', 'k'],
  ['a French one, by what is written on the key', 'a', 'KeyQ', 'a'],
  ['a Russian one', 'л', 'KeyK', 'k'],
  ['a Greek one', 'Α', 'KeyA', 'a'],
  ['a Hebrew one', 'ש', 'KeyA', 'a'],
  ['an Arabic one, whose key writes two letters', 'لا', 'KeyB', 'b'],
  ['a Dvorak one, where a sign has the place of a letter', ',', 'KeyW', ''],
  ['a French one, where a letter has the place of a digit', 'é', 'Digit2', ''],
  ['any keyboard, for a key that writes nothing', 'Enter', 'Enter', ''],
])('knows the letter of a shortcut on %s', (_keyboard, key, code, letter) => {
  expect(pressedLetter({ key, code })).toBe(letter);
});
