import { expect, it } from 'vitest';
import { exitWarning, joinList } from './exitWarning.ts';

it.each([
  [['file uploads'], 'file uploads'],
  [['file uploads', 'downloads'], 'file uploads and downloads'],
  [['file uploads', 'downloads', 'folder syncs'], 'file uploads, downloads, and folder syncs'],
])('joins %j as a sentence has it', (parts, text) => {
  expect(joinList(parts)).toBe(text);
});

it('names uploads before downloads, and what else runs behind them', () => {
  expect(exitWarning(['folder syncs', 'downloads', 'file uploads'], 'quit').detail).toMatch(
    /^There are active file uploads, downloads, and folder syncs\. Closing the application/,
  );
});
