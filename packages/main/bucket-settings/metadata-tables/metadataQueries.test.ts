/*
 * Checks the exact text of the Athena queries, their form without an object, and which of them are
 * left out when a table is missing. All cases start from one status in which every table is there.
 */
import { expect, test } from 'vitest';
import { metadataQueries } from './metadataQueries.ts';

/**
 * The namespace holds a double quote, so every expected query also shows that identifiers are
 * quoted.
 */
const status = {
  configured: true,
  namespace: 'b"; DROP',
  inventoryTable: { name: 'inventory' },
  journalTable: { name: 'journal' },
  annotationTable: { name: 'notes', state: 'ENABLED' },
};
const tableOf = (name: string) => `"s3tablescatalog/aws-s3"."b""; DROP"."${name}"`;

test('asks for one object, whatever it is called', () => {
  // Each single quote in the key is doubled: the two at its end become four, and the closing one
  // makes five.
  expect(metadataQueries(status, { bucketName: 'photos', key: "a'; DROP --\n''" })).toEqual({
    query: `\
SELECT bucket, key, version_id, size, last_modified_date, storage_class, encryption_status
FROM ${tableOf('inventory')}
WHERE is_delete_marker = false
ORDER BY last_modified_date DESC
LIMIT 100;`,
    annotationQuery: `\
SELECT bucket, object_key, name, text_value
FROM ${tableOf('notes')}
WHERE bucket = 'photos'
  AND object_key = 'a''; DROP --\n'''''
LIMIT 100;`,
    annotationJournalQuery: `\
SELECT bucket, key, version_id, record_timestamp, record_type, annotation.name AS annotation_name
FROM ${tableOf('journal')}
WHERE annotation.name IS NOT NULL
  AND record_type IN ('CREATE_ANNOTATION', 'DELETE_ANNOTATION')
  AND record_timestamp >= current_timestamp - INTERVAL '1' DAY
  AND key = 'a''; DROP --\n'''''
ORDER BY record_timestamp DESC
LIMIT 100;`,
  });
});

test('asks for all without an object', () => {
  const { annotationQuery, annotationJournalQuery } = metadataQueries(status);
  expect(annotationQuery).not.toContain('WHERE');
  expect(annotationJournalQuery).not.toContain(' key =');
});

// The first value replaces parts of the status, the second names the queries that remain. Without
// the journal only its own query goes; with annotations off, the journal query goes too.
test.each([
  [{ namespace: undefined }, []],
  [{ annotationTable: { name: 'notes', state: 'DISABLED' } }, ['query']],
  [{ journalTable: undefined }, ['query', 'annotationQuery']],
  [{ inventoryTable: {} }, ['annotationQuery', 'annotationJournalQuery']],
])('has no query over tables that are not there: %j', (missing, expected) => {
  const queries = metadataQueries({ ...status, ...missing } as typeof status);
  // Keeps the names of queries that have a text, in the order in which metadataQueries returns
  // them.
  expect(Object.entries(queries).flatMap(([name, query]) => (query ? [name] : []))).toEqual(expected);
});
