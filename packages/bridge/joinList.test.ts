/*
 * Pins down how one, two and three items are joined, with a comma before "and" only for three.
 */
import { expect, it } from 'vitest';
import { joinList } from './joinList.ts';

it.each([
  [['file uploads'], 'file uploads'],
  [['file uploads', 'downloads'], 'file uploads and downloads'],
  [['file uploads', 'downloads', 'folder syncs'], 'file uploads, downloads, and folder syncs'],
])('joins %j as a sentence has it', (parts, text) => {
  expect(joinList(parts)).toBe(text);
});
