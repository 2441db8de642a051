/*
 * Checks splitting, trimming, dropped empty pieces and the cut at the first "=" together.
 */
import { expect, test } from 'vitest';
import { parseTags } from './batchJobDraft.ts';

test('tags stand on lines of their own, or behind commas', () => {
  expect(parseTags(' a=1, b\r\n\nx=1=2,')).toEqual([
    { key: 'a', value: '1' },
    { key: 'b', value: '' },
    { key: 'x', value: '1=2' },
  ]);
});
