/*
 * Checks how column text is parsed, which faults are found in it, and that written columns can be
 * read back.
 */
import { expect, test } from 'vitest';
import { faultOfColumns, readColumns, writeColumns } from './tableColumns.ts';

test('reads columns as they stand in CREATE TABLE', () => {
  // Mixes a blank line, a CRLF ending, a tab and a quoted name with a space. Only a comma at the
  // end of a line is dropped, so those within `decimal(10, 2)` survive.
  const text =
    'id bigint,\n\n `order date`  timestamp ,\r\nitems array<struct<a: int, b: string>>\nprice\tdecimal(10, 2)';
  expect(readColumns(text)).toEqual([
    { name: 'id', type: 'bigint' },
    { name: 'order date', type: 'timestamp' },
    { name: 'items', type: 'array<struct<a: int, b: string>>' },
    { name: 'price', type: 'decimal(10, 2)' },
  ]);
});

test.each([
  ['id int\nname string', undefined],
  ['id', '“id” needs a type, as in “id string”.'],
  ['id int\nID string', '“id” is listed twice.'],
])('%j', (text, fault) => expect(faultOfColumns(readColumns(text))).toBe(fault));

test('columns are read as they were written', () => {
  const columns = [
    { name: 'order date', type: 'date' },
    { name: 'id', type: 'bigint' },
  ];
  expect(writeColumns(columns)).toBe('`order date` date\nid bigint');
  expect(readColumns(writeColumns(columns))).toEqual(columns);
});
