/*
 * Turns the metadata of a Parquet object in S3 into table columns, with hyparquet asking for the
 * byte ranges it needs through ranged requests. Each top-level column goes through typeOf, which
 * hands groups to nestedType, and that calls typeOf again for what lies inside, so nesting of any
 * depth becomes one type string.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { GetObjectCommand } from '@aws-sdk/client-s3';
import type { TableColumn } from '@corvane/bridge/cost/glue.ts';
import { parquetMetadataAsync, parquetSchema, type SchemaTree } from 'hyparquet';

/** The columns that a Parquet file tells of itself, in the types of Athena. */
export async function readParquetColumns(
  client: () => S3Client,
  { bucket: Bucket, key: Key, size: byteLength }: { bucket: string; key: string; size: number },
): Promise<TableColumn[]> {
  const metadata = await parquetMetadataAsync({
    byteLength,
    // The end is exclusive here but inclusive in an HTTP range, hence the minus one: slice(0, 100)
    // asks for bytes=0-99.
    async slice(start, end = byteLength) {
      const Range = `bytes=${start}-${end - 1}`;
      const { Body } = await client().send(new GetObjectCommand({ Bucket, Key, Range }));
      const bytes = await Body!.transformToByteArray();
      return bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + bytes.byteLength) as ArrayBuffer;
    },
  });
  return parquetSchema(metadata).children.map((column) => ({
    name: column.element.name.toLowerCase(),
    type: typeOf(column),
  }));
}

const plainTypes: Record<string, string> = {
  BOOLEAN: 'boolean',
  INT32: 'int',
  INT64: 'bigint',
  INT96: 'timestamp',
  FLOAT: 'float',
  DOUBLE: 'double',
};

function typeOf({ element, children }: SchemaTree): string {
  const { type, converted_type: converted = '', logical_type: logical } = element;
  if (!type) return nestedType(converted, children);
  // Annotations are tested before the plain type, because a decimal or a timestamp may be stored
  // as INT64 and would otherwise come out as bigint. Precision 10 and scale 2 give decimal(10,2).
  if (converted === 'DECIMAL' || logical?.type === 'DECIMAL')
    return `decimal(${element.precision ?? 38},${element.scale ?? 0})`;
  if (converted === 'DATE' || logical?.type === 'DATE') return 'date';
  if (converted.startsWith('TIMESTAMP') || logical?.type === 'TIMESTAMP') return 'timestamp';
  if (['UTF8', 'ENUM', 'JSON'].includes(converted) || logical?.type === 'STRING') return 'string';
  return plainTypes[type] ?? 'binary';
}

function nestedType(converted: string, children: readonly SchemaTree[]): string {
  const [inner] = children;
  // A repeated group with a single child only wraps the element, so it is stepped over; with more
  // children the group is itself the element, a struct.
  if (converted === 'LIST' && inner)
    return `array<${typeOf(inner.children.length === 1 ? inner.children[0]! : inner)}>`;
  if (converted.startsWith('MAP') && inner?.children.length === 2)
    return `map<${inner.children.map(typeOf).join(',')}>`;
  return `struct<${children.map((child) => `${child.element.name}:${typeOf(child)}`).join(',')}>`;
}
