/*
 * Checks that a path splits into parts without losing a character, and which of them fold when
 * room is short.
 */
import { expect, test } from 'vitest';
import { foldPath, pathParts } from './pathParts.ts';

test('each part leads to exactly its own prefix', () => {
  expect(pathParts('photos', '')).toEqual([{ name: 'photos', prefix: '' }]);
  expect(pathParts('photos', '/a// b /')).toEqual([
    { name: 'photos', prefix: '' },
    { name: '/', prefix: '/' },
    { name: 'a', prefix: '/a/' },
    { name: '/', prefix: '/a//' },
    { name: ' b ', prefix: '/a// b /' },
  ]);
});

// With five parts of 100 in 400, the menu and the last part leave 260. The bucket and part 3 bring
// that to 60, part 2 no longer fits, and so 1 and 2 fold.
test.each([
  { case: 'all fit', widths: [100, 100, 100], room: 300, folded: [] },
  { case: 'the middle folds', widths: [100, 100, 100, 100, 100], room: 400, folded: [1, 2] },
  { case: 'the last is cut instead', widths: [100, 600], room: 400, folded: [] },
  { case: 'the last is cut and the middle folds', widths: [100, 100, 600], room: 380, folded: [1] },
  { case: 'the bucket folds too', widths: [100, 100, 100], room: 200, folded: [0, 1] },
  { case: 'one alone never folds', widths: [900], room: 50, folded: [] },
])('$case', ({ widths, room, folded }) => {
  const { start, end } = foldPath(widths, room, 40);
  expect(widths.map((_, part) => part).slice(start, end)).toEqual(folded);
});
