/*
 * Runs the built query against a real SQL engine instead of comparing its text. SQLite stands in
 * for Athena: an in-memory table takes the place of the quoted table name, and the keys that come
 * back are compared. Inputs that allow no query are checked by the error they throw.
 */
import { DatabaseSync } from 'node:sqlite';
import { expect, test } from 'vitest';
import { buildMetadataSearchQuery } from './metadataSearchQuery.ts';

const status = {
  configured: true,
  namespace: 'b_"films"',
  inventoryTable: { name: 'inventory', status: 'ACTIVE' },
};
/**
 * Quotes inside the namespace are doubled, so the name stays one identifier.
 */
const address = '"s3tablescatalog/aws-s3"."b_""films"""."inventory"';

/** Asks a table with these entries: a key, the order in which they came, and whether it was deleted then. */
function find(
  text: string,
  entries: [key: string, sequence: string, isDeletion?: boolean][],
  limit?: number,
) {
  using database = new DatabaseSync(':memory:');
  database.exec(
    'CREATE TABLE t (key, size, last_modified_date, storage_class, sequence_number, is_delete_marker)',
  );
  const add = database.prepare("INSERT INTO t VALUES (?, 1, '', '', ?, ?)");
  // SQLite has no booleans of its own; 1 and 0 are what its `true` and `false` mean in the query.
  for (const [key, sequence, isDeletion] of entries) add.run(key, sequence, isDeletion ? 1 : 0);
  const query = buildMetadataSearchQuery(status, text, limit);
  // Without this, a wrongly quoted name would show up only as an obscure SQL error, because the
  // replacement below would find nothing.
  expect(query).toContain(address);
  return database
    .prepare(query.replace(address, 't'))
    .all()
    .map(({ key }) => key);
}

test('finds each object once, and none that was deleted', () => {
  const entries: Parameters<typeof find>[1] = [
    ['Old Film.mov', '01'],
    ['Old Film.mov', '02'],
    ['film that is gone', '01'],
    ['film that is gone', '02', true],
    ['film that came back', '01', true],
    ['film that came back', '02'],
    ['song', '01'],
  ];
  // The spaces and the case of the search text do not count. "O" sorts before "f", as keys are
  // ordered by their bytes.
  expect(find(' FILM ', entries)).toEqual(['Old Film.mov', 'film that came back']);
  expect(find('film', entries, 1)).toEqual(['Old Film.mov']);
});

// The last key in each row is a near miss: "100 and a" would match if "%" and "_" were wildcards,
// and "ab" if the backslash were taken as an escape.
test.each([
  ['100%_a', '100%_A.txt', '100 and a'],
  ["x' OR ''='", "x' or ''='y", 'x'],
  ['a\\b', 'a\\b', 'ab'],
])('takes %j as it is', (text, key, other) => {
  expect(
    find(text, [
      [key, '1'],
      [other, '1'],
    ]),
  ).toEqual([key]);
});

test.each<[state: object, text: string, error: string]>([
  [{ configured: false }, 'a', 'The S3 Metadata inventory table is not active yet'],
  [
    { inventoryTable: { name: 'i', status: 'CREATING' } },
    'a',
    'The S3 Metadata inventory table is not active yet',
  ],
  [
    { inventoryTable: { name: 'i', status: 'active', state: 'disabled' } },
    'a',
    'The S3 Metadata inventory table is not active yet',
  ],
  [{}, ' ', 'Enter text to search for'],
  [{}, 'a'.repeat(1025), 'Search text is too long'],
])('says what is in the way: %j', (state, text, error) => {
  // Each state replaces whole fields of the active table, so the rows with `{}` get past the table
  // check and fail on the text alone.
  expect(() => buildMetadataSearchQuery({ ...status, ...state }, text)).toThrow(error);
});
