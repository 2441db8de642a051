import { expect, it } from 'vitest';
import { showHiddenCharacters } from './hiddenCharacters.ts';

it.each([
  ['a\u200bb\u00ad', 'a[U+200B]b[U+00AD]'],
  ['// note\u2028run()\u2029\u0085', '// note[U+2028]run()[U+2029][U+0085]'],
  ['\u202eabc\u2066', '[U+202E]abc[U+2066]'],
  ['const \u3164 = \u115f\u1160\uffa0', 'const [U+3164] = [U+115F][U+1160][U+FFA0]'],
  ['a\ufe0f ❤️ \u{e0041}\0\b', 'a[U+FE0F] ❤️ [U+E0041][U+0000][U+0008]'],
  ['a\r\n\tb\rc ü 日本語 שלום', 'a\r\n\tb[U+000D]c ü 日本語 שלום'],
])('shows in %j what nobody would see, and nothing else', (source, shown) => {
  expect(showHiddenCharacters(source, (codePoint) => `[${codePoint}]`)).toBe(shown);
});
