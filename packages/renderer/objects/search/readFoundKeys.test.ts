/*
 * Feeds in columns out of order and cells that are null or unreadable.
 */
import { expect, test } from 'vitest';
import { readFoundKeys } from './readFoundKeys.ts';

test('reads what Athena has found, whatever is missing', () => {
  const columns = ['last_modified_date', 'KEY', 'size'].map((name) => ({ name, label: name, type: '' }));
  // The row without a key is dropped; the others keep their place with 0 or an empty time.
  const rows = [
    ['2026-05-01 10:00:00.000 UTC', 'a b', '12'],
    ['soon', 'folder/', null],
    [null, null, '1'],
  ];
  expect(readFoundKeys(columns, rows)).toEqual([
    { key: 'a b', size: 12, lastModified: '2026-05-01T10:00:00.000Z', isFolder: false },
    { key: 'folder/', size: 0, lastModified: '', isFolder: true },
  ]);
});
