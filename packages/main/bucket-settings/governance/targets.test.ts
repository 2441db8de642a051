/*
 * Checks how a list that mixes plain keys and target objects is made uniform, and which message
 * each refused list gets.
 */
import { expect, test } from 'vitest';
import { normalizeBulkTargets } from './targets.ts';

// Spaces in a key are kept, so ` a` and `a` are different targets. The plain key and its two
// versions also count as three targets, while a null version and the unknown field `more` are left
// out.
test('takes keys as they are, and each version of one for itself', () => {
  const targets = [
    ' a',
    { key: ' a', versionId: '1', expectedETag: '"x"' },
    { key: ' a', versionId: '2', expectedETag: '', more: 1 },
    { key: 'a', versionId: null },
  ];
  expect(normalizeBulkTargets(targets)).toEqual([
    { key: ' a' },
    { key: ' a', versionId: '1', expectedETag: '"x"' },
    { key: ' a', versionId: '2' },
    { key: 'a' },
  ]);
});

const numbers = (length: number) => Array.from({ length }, (_, index) => `${index}`);
const count = 'Select between 1 and 1,000 objects';
const empty = 'Object keys cannot be empty';

test.each([
  [undefined, count],
  ['a', count],
  [[], count],
  [numbers(1001), count],
  [['a', '  '], empty],
  [[{ versionId: '1' }], empty],
  [[null], empty],
  [['a', { key: 'a' }], 'Duplicate object target: a'],
  [['a', 1, 'a'].map((key) => ({ key, versionId: '1' })), 'Duplicate object target: a'],
])('refuses %j', (targets, reason) => {
  expect(() => normalizeBulkTargets(targets)).toThrow(reason);
});

test('takes 1,000 objects', () => {
  expect(normalizeBulkTargets(numbers(1000))).toHaveLength(1000);
});
