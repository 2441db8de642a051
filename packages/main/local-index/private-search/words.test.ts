/*
 * Pins how text is split into words: width and case, repeats, and the limits on length and number.
 */
import { expect, it } from 'vitest';
import { tokenizePrivateSearch } from './words.ts';

it.each([
  ['Report, 2024! report', ['report', '2024']],
  ["a I don't", ["don't"]],
  ['ＦＵＬＬ -dash_1- 東京タワー', ['full', 'dash_1-', '東京タワー']],
  ['x'.repeat(70), ['x'.repeat(64), 'x'.repeat(6)]],
  ['', []],
])('reads the words of “%s”', (text, words) => {
  expect(tokenizePrivateSearch(text)).toEqual(words);
});

it('keeps the first 20,000 words', () => {
  // One word over the limit, all different, since repeats would not count.
  const text = Array.from({ length: 20_001 }, (_, index) => `w${index}`).join(' ');
  expect(tokenizePrivateSearch(text)).toHaveLength(20_000);
});
