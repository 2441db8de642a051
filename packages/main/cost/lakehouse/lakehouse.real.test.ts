/*
 * Sends lakehouse and catalog requests through the registered handlers, over files put into the
 * test storage, and checks the inferred columns, warnings and errors. All tests share one session
 * and the bucket that beforeAll creates. The files stay there between tests, so a new test needs
 * folders of its own, and the folder named nothing has to stay empty because two tests rely on
 * that.
 */
import { gzipSync } from 'node:zlib';
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { glueRequests } from '@corvane/bridge/cost/glue.ts';
import { tableRequests } from '@corvane/bridge/cost/tables.ts';
import { parquetWriteBuffer } from 'hyparquet-writer';
import { beforeAll, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerCatalog } from '../catalog/registerCatalog.ts';
import { registerLakehouse } from './registerLakehouse.ts';

const aws = await startAwsForTests();
const bucketName = 'lake';
const region = 'us-east-1';
const put = (Key: string, Body: string | Uint8Array) =>
  aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body }));

const session = new TestSession(aws.credentials);
// Both sets of handlers go into one registry, because the last test creates its tables through the
// catalog and audits them through the lakehouse.
registerLakehouse(session.registry, session);
registerCatalog(session.registry, session);
const api = clientOf(session.registry, { ...tableRequests, ...glueRequests });
const infer = (prefix: string) => api.zavuLakehouseInferPrefix({ bucketName, prefix });
/** As in "id bigint". */
const columnsOf = async (prefix: string) => {
  const inferred = await infer(prefix);
  // Throwing here shows the handler's own message, where a comparison of columns would only show
  // that they are missing.
  if (!inferred.success) throw new Error(inferred.error);
  return inferred.columns.map(({ name, type }) => `${name} ${type}`);
};

beforeAll(async () => {
  await aws.client().send(new CreateBucketCommand({ Bucket: bucketName }));
});

// Each column tries one rule. The zeros at the start of 00123 make the postcode text, 19.90 and 5
// together make a double, and 12345678901234567890 does not fit in 64 bits, so the account is
// text. The empty note in the first file has no type, so x decides.
test('reads the columns of CSV files, and loses nothing of their values', async () => {
  const header = 'Order ID,postcode,price,account,paid,on,at,note';
  await put(
    'orders/1.csv',
    `${header}\n1,00123,19.90,12345678901234567890,true,2026-12-24,2026-12-24 18:00:00,\n`,
  );
  // The other line endings must not end up in the last header cell, or the two headers would
  // differ and bring a warning.
  await put('orders/2.csv', `${header}\r\n2,10115,5,1,false,2026-02-28,2026-12-24 18:00:00.5,x\r\n`);
  // This marker file must not be sampled, so it is absent from sampledKeys below.
  await put('orders/_SUCCESS', 'done');
  // Asked without the slash at the end, which inferTable adds.
  expect(await infer('orders')).toEqual({
    success: true,
    format: 'CSV',
    fieldDelimiter: ',',
    headerLines: 1,
    isQuoted: false,
    compression: 'NONE',
    columns: [
      { name: 'order_id', type: 'bigint' },
      { name: 'postcode', type: 'string' },
      { name: 'price', type: 'double' },
      { name: 'account', type: 'string' },
      { name: 'paid', type: 'boolean' },
      { name: 'on', type: 'date' },
      { name: 'at', type: 'timestamp' },
      { name: 'note', type: 'string' },
    ],
    sampledKeys: ['orders/1.csv', 'orders/2.csv'],
    warnings: [],
  });
});

test('finds out how other files are written', async () => {
  // The semicolon inside the quotes must not split the value. The id would be a bigint by its
  // values, but quotes turn every column into string.
  await put('quoted/1.csv', 'id;name\n1;"Smith; and sons"\n');
  expect(await infer('quoted/')).toMatchObject({
    fieldDelimiter: ';',
    isQuoted: true,
    columns: [
      { name: 'id', type: 'string' },
      { name: 'name', type: 'string' },
    ],
    warnings: [expect.stringContaining('quotes')],
  });
  // About 1.6 MB once unpacked. The first cell is a number, so the first row cannot hold names and
  // the columns are numbered.
  await put('unnamed/1.tsv.gz', gzipSync('1\tx\n2\ty\n'.repeat(200_000)));
  expect(await infer('unnamed/')).toMatchObject({ format: 'TSV', headerLines: 0, compression: 'GZIP' });
  expect(await columnsOf('unnamed/')).toEqual(['column_1 bigint', 'column_2 string']);

  // The values 1 and 2.5 make id a double, while rate has 17 digits, more than the 15 a double is
  // trusted with, and becomes text. Gone holds only null, so it falls back to string, and new is
  // typed by the one object that has it.
  const big =
    '{"id":1,"zip":"01234","rate":0.12345678901234567,"tags":["a"],"Gone":null}\n{"id":2.5,"new":true}\n';
  await put('events/day=1/a.json', big);
  expect(await columnsOf('events/')).toEqual([
    'id double',
    'zip string',
    'rate string',
    'tags string',
    'gone string',
    'new boolean',
  ]);
  expect(await infer('events/')).toMatchObject({ warnings: [expect.stringContaining('partitions')] });

  // The capital in Name is there to show that Parquet names come back in lower case.
  const columnData = [
    { name: 'id', data: [1n, 2n] },
    { name: 'Name', data: ['a', 'b'] },
    { name: 'at', data: [new Date(), new Date()] },
  ];
  await put('parquet/a.parquet', new Uint8Array(parquetWriteBuffer({ columnData })));
  expect(await columnsOf('parquet/')).toEqual(['id bigint', 'name string', 'at timestamp']);
});

test('warns of files that are packed and not named so', async () => {
  // Packed by content but without .gz in its name, which is the mismatch that the warning is
  // about.
  await put('packed/1.csv', gzipSync('id,name\n1,x\n'));
  expect(await infer('packed/')).toMatchObject({ warnings: [expect.stringContaining('.gz')] });
});

test('says which files make no table', async () => {
  await put('list/a.json', '[{"id":1}]');
  // The zero bytes are what makes formatOf refuse this file.
  await put('pictures/a.png', new Uint8Array([137, 80, 78, 71, 0, 0]));
  expect(await infer('list/')).toMatchObject({ error: expect.stringContaining('one JSON list') });
  expect(await infer('pictures/')).toMatchObject({
    error: expect.stringContaining('neither text nor Parquet'),
  });
  expect(await infer('nothing/')).toMatchObject({ code: 'EmptyFolder' });
});

test('compares a table of the catalog with its files', async () => {
  // Against the catalog below, the file lacks gone and adds price and new. It has a header, so the
  // audit reports the file's own names and does not borrow any by place.
  await put('drift/1.csv', 'id,price,new\n1,2.5,x\n');
  await api.glueCreateDatabase({ region, name: 'sales' });
  const columns = [
    { name: 'id', type: 'bigint' },
    { name: 'gone', type: 'string' },
  ];
  const table = { region, database: 'sales', format: 'CSV', columns } as const;
  // The second table points at a folder without files, so inferTable fails with EmptyFolder and
  // the audit turns that into the state empty.
  for (const [tableName, folder] of [
    ['drift', 'drift'],
    ['empty', 'nothing'],
  ] as const)
    await api.glueCreateTableFromS3Prefix({
      ...table,
      columns,
      tableName,
      s3Location: `s3://lake/${folder}/`,
    });
  const audit = (name: string) => api.zavuLakehouseCatalogHygiene({ region, database: 'sales', table: name });
  expect(await audit('drift')).toMatchObject({
    state: 'sampled',
    columns,
    found: [{ name: 'id' }, { name: 'price', type: 'double' }, { name: 'new' }],
  });
  expect(await audit('empty')).toMatchObject({ state: 'empty' });
});
