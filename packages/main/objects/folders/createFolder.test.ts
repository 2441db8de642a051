/*
 * Checks the message for each rule that a folder key can break, and that spaces are allowed.
 */
import { expect, it } from 'vitest';
import { faultOfFolderKey } from './createFolder.ts';

// In UTF-8 "é" takes two bytes: 512 of them are 1,024 and pass, 513 are 1,026.
it.each([
  [undefined, 'Folder key is required.'],
  ['   ', 'Folder key is required.'],
  ['/photos', "Folder key must not start with '/'."],
  ['photos//2024', "Folder key must not contain consecutive slashes '//'."],
  ['é'.repeat(513), 'Folder key must not exceed 1024 bytes (UTF-8).'],
  ['photos\t', 'Folder key must not contain control characters.'],
  ['é'.repeat(512), undefined],
  [' photos / 2024 ', undefined],
])('finds in %j: %s', (key, fault) => {
  expect(faultOfFolderKey(key)).toBe(fault);
});
