import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { fieldsOf } from '../../requests/isRecord.ts';

export interface InventoryManifest {
  /** As S3 writes it: "CSV", "ORC" or "Parquet". */
  fileFormat: string;
  /** When S3 began the report, in milliseconds since 1970; nothing when it does not say. */
  creationTimestamp: number | undefined;
  /** What the report tells of each object. */
  fields: string[];
  files: { key: string; size: number }[];
}

export async function fetchManifest(
  client: S3Client,
  bucket: string,
  manifestKey: string,
): Promise<InventoryManifest> {
  const { Body } = await client.send(new GetObjectCommand({ Bucket: bucket, Key: manifestKey }));
  const text = await Body?.transformToString();
  if (!text) throw new Error('Empty manifest body');
  return readManifest(JSON.parse(text));
}

function readManifest(content: unknown): InventoryManifest {
  const { fileFormat, creationTimestamp, fileSchema, files } = fieldsOf(content);
  const listed = (Array.isArray(files) ? files : []) as { key?: unknown; size?: unknown }[];
  return {
    fileFormat: String(fileFormat || 'CSV'),
    creationTimestamp: Number.parseInt(String(creationTimestamp), 10) || undefined,
    fields: readFields(String(fileSchema ?? '')),
    files: listed.map(({ key, size }) => ({ key: String(key), size: Number(size) || 0 })),
  };
}

/** A Parquet report tells its columns in Parquet's own words: `message s3.inventory { required binary key (STRING); … }`. */
function readFields(schema: string): string[] {
  if (schema.trimStart().startsWith('message')) {
    const columns = schema.matchAll(/\b(?:required|optional|repeated)\s+\w+(?:\(\d+\))?\s+(\w+)/g);
    return Array.from(columns, ([, name]) => name!);
  }
  return schema
    .split(',')
    .map((field) => field.trim())
    .filter(Boolean);
}
