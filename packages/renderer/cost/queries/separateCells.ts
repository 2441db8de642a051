import type { ResultColumn, ResultRow } from '@corvane/bridge/cost/athena.ts';

/** A row's cells, one for each column. Athena answers DESCRIBE with all of a row in its first cell, parted by tabs. */
export function separateCells(row: ResultRow, columns: readonly ResultColumn[]): ResultRow {
  const [first] = row;
  const isJoined = row.length === 1 && columns.length > 1 && first?.includes('\t');
  return isJoined ? first!.split('\t').map((cell) => cell.trim()) : row;
}
