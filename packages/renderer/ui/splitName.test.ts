/*
 * Checks how `splitName` divides a name into its blanks, a part that may be cut and an end that
 * stays.
 */
import { expect, test } from 'vitest';
import { splitName } from './splitName.ts';

test('a name loses its middle, never a part of a character, and its blanks are told apart', () => {
  const family = '👩‍👩‍👧‍👦';
  // Joined with a bar, a name that was split no longer contains its own full text.
  const parts = (name: string) => Object.values(splitName(name)).join('|');
  expect(splitName('notes.txt')).toEqual({ leading: '', start: 'notes.txt', end: '', trailing: '' });
  expect(splitName('  a b ')).toEqual({ leading: '  ', start: 'a b', end: '', trailing: ' ' });
  expect(splitName('   ')).toMatchObject({ start: '', end: '' });
  // 32 units are over the limit of 24, so the last 10 stay.
  expect(splitName('part-00000-6a1d7c1e-43f1.parquet')).toMatchObject({ end: 'f1.parquet' });
  // The cut at 31 falls inside the family, which begins at 26, and moves there.
  expect(splitName(`a long name with a family ${family}.png`).end).toBe(`${family}.png`);
  expect(splitName('two\nlines').start).toBe('two␊lines');
  expect(parts('تقرير-الربع-الأول-من-السنة-المالية.pdf')).toContain('تقرير-الربع-الأول-من-السنة-المالية.pdf');
});
