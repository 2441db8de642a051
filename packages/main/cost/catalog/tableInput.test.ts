/*
 * Checks that tableInput picks the right serde, serde parameters and table properties for each
 * format. Every row changes a part of one CSV request, and the same assertions then run on the
 * result, without compression.
 */
import type { CreateTableRequest } from '@corvane/bridge/cost/glue.ts';
import { expect, test } from 'vitest';
import { tableInput } from './tableInput.ts';

const table: CreateTableRequest = {
  region: 'us-east-1',
  database: 'sales',
  tableName: 'orders',
  s3Location: 's3://lake/orders/',
  format: 'CSV',
  columns: [{ name: 'id', type: 'int' }],
};

// The last column names only the properties beyond the two that each table has. CSV with
// skipHeader 0 has none, while TSV without skipHeader falls back to one header line and so gets
// the count.
test.each<[request: Partial<CreateTableRequest>, serde: string, parameters: object, properties: string[]]>([
  [
    { format: 'TSV' },
    'org.apache.hadoop.hive.serde2.lazy.LazySimpleSerDe',
    { 'field.delim': '\t', 'serialization.format': '\t' },
    ['skip.header.line.count'],
  ],
  [
    { format: 'CSV', fieldDelimiter: ';', skipHeader: 0 },
    'org.apache.hadoop.hive.serde2.lazy.LazySimpleSerDe',
    { 'field.delim': ';', 'serialization.format': ';' },
    [],
  ],
  [
    { format: 'CSV', isQuoted: true },
    'org.apache.hadoop.hive.serde2.OpenCSVSerde',
    { separatorChar: ',', quoteChar: '"', escapeChar: '\\' },
    ['skip.header.line.count'],
  ],
  [{ format: 'JSON' }, 'org.openx.data.jsonserde.JsonSerDe', { 'ignore.malformed.json': 'true' }, []],
  [
    { format: 'PARQUET' },
    'org.apache.hadoop.hive.ql.io.parquet.serde.ParquetHiveSerDe',
    { 'serialization.format': '1' },
    [],
  ],
  [{ format: 'ORC' }, 'org.apache.hadoop.hive.ql.io.orc.OrcSerde', {}, []],
])('tells Athena how to read %j', (request, SerializationLibrary, Parameters, properties) => {
  const { StorageDescriptor, ...input } = tableInput({ ...table, ...request }, 'NONE');
  expect(StorageDescriptor).toMatchObject({ Location: 's3://lake/orders/', Compressed: false });
  // The comparison is exact: a parameter too many fails as well, so ORC must come with an empty
  // object.
  expect(StorageDescriptor!.SerdeInfo).toEqual({ SerializationLibrary, Parameters });
  // Object.keys follows the order of insertion, so this also fixes the order in which tableInput
  // writes its properties.
  expect(Object.keys(input.Parameters!)).toEqual(['classification', 'typeOfData', ...properties]);
});
