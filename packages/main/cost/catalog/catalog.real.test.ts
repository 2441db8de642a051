/*
 * Runs the catalog handlers against a test AWS, from the window's request to what Glue then
 * reports. Most cases put files into the lake bucket, create the orders table over them and
 * compare the answer, above all which compression was found. The others cover refused input, a
 * listing that is denied, and a connection to a compatible server. One AWS serves the whole file,
 * while each test opens its own session and creates its own database.
 */
import { PutObjectCommand } from '@aws-sdk/client-s3';
import { type CreateTableRequest, glueRequests } from '@corvane/bridge/cost/glue.ts';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerCatalog } from './registerCatalog.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'lake' } });
const region = 'us-east-1';

/**
 * Expects the creation to succeed each time, so no sales database may be left from the test
 * before.
 */
async function withDatabase() {
  const session = new TestSession(aws.credentials);
  registerCatalog(session.registry, session);
  const api = clientOf(session.registry, glueRequests);
  expect(await api.glueCreateDatabase({ region, name: 'sales', description: 'Orders' })).toEqual({
    success: true,
  });
  return { session, api };
}

/**
 * A complete request that the cases spread and alter. It names no compression, so the files are
 * sampled, and its location has no slash at the end.
 */
const orders: CreateTableRequest = {
  region,
  database: 'sales',
  tableName: 'orders',
  s3Location: 's3://lake/orders',
  format: 'CSV',
  columns: [{ name: 'id', type: 'bigint', comment: 'Number' }],
};

/** Puts empty and filled files into the bucket; a key may carry its encoding. */
async function fill(
  files: (string | { Key: string; ContentEncoding: string } | { Key: string; Body: '' })[],
) {
  for (const file of files) {
    // The entry is spread last in the request, so its empty Body replaces the 'x'. That matters
    // because files of size zero are not counted as data.
    const put = typeof file === 'string' ? { Key: file } : file;
    await aws.client().send(new PutObjectCommand({ Bucket: 'lake', Body: 'x', ...put }));
  }
}

test('makes a table over a folder, shows it and deletes it', async () => {
  const { api } = await withDatabase();
  await fill(['orders/2026/a.csv.gz']);
  // The spaces are there on purpose: the table must come back with year and int, trimmed.
  const partitionKeys = [{ name: ' year ', type: ' int ' }];
  expect(await api.glueCreateTableFromS3Prefix({ ...orders, partitionKeys })).toEqual({
    success: true,
    compression: 'GZIP',
    compressionDetected: true,
  });
  expect(await api.glueListDatabases({ region })).toMatchObject({
    databases: [{ name: 'sales', description: 'Orders' }],
  });
  expect(await api.glueGetDatabase({ region, name: 'sales' })).toMatchObject({
    database: { Name: 'sales', Description: 'Orders' },
  });
  // The location has gained a slash, which keeps the table to the folder and away from keys such
  // as orders-old/a.gz.
  const described = {
    name: 'orders',
    location: 's3://lake/orders/',
    tableType: 'EXTERNAL_TABLE',
    classification: 'csv',
  };
  expect(await api.glueListTables({ region, database: 'sales' })).toMatchObject({ tables: [described] });
  const table = { region, database: 'sales', name: 'orders' };
  // Compared with toEqual, so a changed or added parameter shows up here. The compression is GZIP
  // in the answer but gzip among the parameters.
  expect(await api.glueGetTable(table)).toEqual({
    success: true,
    table: {
      ...described,
      columns: orders.columns,
      partitionKeys: [{ name: 'year', type: 'int' }],
      inputFormat: 'org.apache.hadoop.mapred.TextInputFormat',
      outputFormat: 'org.apache.hadoop.hive.ql.io.HiveIgnoreKeyTextOutputFormat',
      serializationLibrary: 'org.apache.hadoop.hive.serde2.lazy.LazySimpleSerDe',
      parameters: {
        classification: 'csv',
        typeOfData: 'file',
        'skip.header.line.count': '1',
        compressionType: 'gzip',
      },
    },
  });
  // A success alone proves little, so the table is asked for once more and must be unknown.
  expect(await api.glueDeleteTable(table)).toEqual({ success: true });
  expect(await api.glueGetTable(table)).toMatchObject({ success: false, code: 'EntityNotFoundException' });
});

const mixed =
  'The prefix mixes compressed and uncompressed files; Athena decompresses each file by its extension.';

// The rows follow the order of detection: endings of keys first, then the encoding of at most
// three files. Two gzip files and a plain one give GZIP with a warning; one of each kind is a tie,
// which GZIP wins. The encoding of a fourth file is not looked at. In the row of files that Athena
// does not read, each is left out for a different reason: a leading underscore, a leading dot, a
// .crc ending, no content, and a folder marker.
test.each<[what: string, files: Parameters<typeof fill>[0], found: object]>([
  [
    'mixed files',
    ['orders/a.csv.gz', 'orders/b.csv.GZIP', 'orders/c.csv'],
    { compression: 'GZIP', warning: mixed },
  ],
  ['a tie', ['orders/a.bz2', 'orders/b.gz'], { compression: 'GZIP', warning: mixed }],
  ['only BZIP2', ['orders/a.bz2'], { compression: 'BZIP2' }],
  ['plain files', ['orders/a.csv'], { compression: 'NONE' }],
  [
    'an encoding among the first three',
    ['orders/a', { Key: 'orders/b', ContentEncoding: 'GZIP' }],
    { compression: 'GZIP' },
  ],
  [
    'an encoding behind them',
    ['orders/a', 'orders/b', 'orders/c', { Key: 'orders/d', ContentEncoding: 'gzip' }],
    { compression: 'NONE' },
  ],
  [
    'nothing that Athena reads',
    [
      'orders/_SUCCESS',
      'orders/x/.part.gz',
      'orders/a.gz.crc',
      { Key: 'orders/b.gz', Body: '' },
      'orders/f/',
    ],
    { compression: 'NONE', compressionDetected: false },
  ],
  ['files beside the folder', ['orders-old/a.gz'], { compression: 'NONE', compressionDetected: false }],
])('finds out how the files are compressed: %s', async (_, files, found) => {
  const { api } = await withDatabase();
  await fill(files);
  // The row is spread last, so it can turn compressionDetected to false. Plain files still count
  // as detected, since files were seen; only an empty sample does not.
  expect(await api.glueCreateTableFromS3Prefix(orders)).toEqual({
    success: true,
    compressionDetected: true,
    ...found,
  });
});

test('makes the table all the same where the files may not be looked at, and says so', async () => {
  const { api } = await withDatabase();
  // Only the listing is denied. The table is made in Glue, so it can still succeed, with the
  // reason in the warning.
  aws.fault('ListObjectsV2', { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  expect(await api.glueCreateTableFromS3Prefix(orders)).toEqual({
    success: true,
    compression: 'NONE',
    compressionDetected: false,
    warning: 'Could not sample objects to detect compression (Access Denied).',
  });
  // A chosen compression is taken as it is and no files are sampled, so there is no warning and
  // nothing counts as detected.
  const chosen = { ...orders, tableName: 'other', compression: 'BZIP2' } as const;
  expect(await api.glueCreateTableFromS3Prefix(chosen)).toEqual({
    success: true,
    compression: 'BZIP2',
    compressionDetected: false,
  });
  // Both tables exist, so neither the denied listing nor the choice kept Glue from being asked.
  expect(await api.glueListTables({ region, database: 'sales' })).toMatchObject({ tables: { length: 2 } });
});

// Each row spoils one part of the valid request. "ID " collides with the column id because names
// are compared trimmed and in lower case, yet the message quotes them as they were typed.
test.each<[wrong: object, error: string]>([
  [{ tableName: '' }, 'tableName, database, and s3Location are required'],
  [{ columns: [] }, 'At least one column definition is required'],
  [{ columns: [{ name: 'id' }] }, 'Each column needs a name and a type'],
  [{ format: 'XML' }, 'Unsupported format: XML'],
  [{ compression: 'gzip' }, 'Unsupported compression: gzip'],
  [{ partitionKeys: [{ name: ' ', type: 'int' }] }, 'Each partition key needs a name and a type'],
  [{ partitionKeys: [{ name: 'ID ', type: 'int' }] }, 'Partition key "ID " must not also be a data column'],
  [
    {
      partitionKeys: [
        { name: 'year', type: 'int' },
        { name: 'Year', type: 'int' },
      ],
    },
    'Partition key "Year" is listed twice',
  ],
])('refuses a table with %j', async (wrong, error) => {
  const { api } = await withDatabase();
  expect(await api.glueCreateTableFromS3Prefix({ ...orders, ...wrong })).toEqual({
    success: false,
    error,
    code: 'InvalidParameter',
  });
  // A refusal must come before Glue is asked, so no table may exist afterwards.
  expect(await api.glueListTables({ region, database: 'sales' })).toMatchObject({ tables: [] });
});

test('never asks AWS with the keys for a compatible server', async () => {
  const { session, api } = await withDatabase();
  // Switches the same session to another endpoint after the handlers were registered, so they have
  // to notice the change at the time of the request.
  session.signIn(aws.credentials, aws.endpoint);
  // Forgets the requests that creating the database has made; without this the empty list at the
  // end could not be expected.
  aws.reset();
  // The missing region is reported even on this connection, so it is checked before the endpoint.
  expect(await api.glueListDatabases({ region: '' })).toMatchObject({
    error: 'Region is required for Glue operations',
  });
  expect(await api.glueCreateTableFromS3Prefix(orders)).toMatchObject({ code: 'UNSUPPORTED_ENDPOINT' });
  expect(aws.requests()).toEqual([]);
});
