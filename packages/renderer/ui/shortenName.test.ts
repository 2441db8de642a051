/*
 * Runs `shortenName` on names that pass whole, show a line break as a sign, or lose their middle.
 */
import { expect, test } from 'vitest';
import { shortenName } from './shortenName.ts';

/**
 * One visible character of 11 code units. Between 17 letters on each side, both cuts (at 18 and
 * 27) fall inside it and move back to 17, so it stays whole after the dots.
 */
const family = '👩‍👩‍👧‍👦';
test.each([
  [' notes.txt', ' notes.txt'],
  ['two\nlines', 'two␊lines'],
  ['part-00000-6a1d7c1e-43f1-4b1e-9a53.snappy.parquet', 'part-00000-6a1d7c1…a53.snappy.parquet'],
  [`${'x'.repeat(17)}${family}${'y'.repeat(17)}`, `${'x'.repeat(17)}…${family}${'y'.repeat(17)}`],
])('%j stands in a sentence as %j', (name, shown) => expect(shortenName(name)).toBe(shown));
