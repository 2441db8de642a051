/*
 * Checks that a lone cell is split at its tabs and trimmed only under several columns; a tab under
 * one column, or in a row of several cells, stays.
 */
import type { ResultRow } from '@corvane/bridge/cost/athena.ts';
import { expect, test } from 'vitest';
import { separateCells } from './separateCells.ts';

test.each<[row: ResultRow, columns: string[], cells: ResultRow]>([
  [['id   \tbigint  \t  '], ['col_name', 'data_type', 'comment'], ['id', 'bigint', '']],
  [['a\tb'], ['text'], ['a\tb']],
  [
    ['a\tb', null],
    ['text', 'other'],
    ['a\tb', null],
  ],
])('%j under %j', (row, columns, cells) => {
  const named = columns.map((name) => ({ name, label: name, type: 'string' }));
  expect(separateCells(row, named)).toEqual(cells);
});
