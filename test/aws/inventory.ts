/*
 * Reads a bucket's inventory configuration, gathers the entries it covers and uploads them as
 * gzipped CSV or Parquet files, with a manifest that names them. The tables of fields drive both
 * formats: a field holds its titles, its types and the function that reads its value, so data and
 * schema get the same columns in the same order. The manifest goes up last because it records the
 * keys and sizes of the data files.
 */
import { gzipSync } from 'node:zlib';
import {
  GetBucketInventoryConfigurationCommand,
  ListObjectVersionsCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { type ColumnSource, parquetWriteBuffer } from 'hyparquet-writer';

/** A version of an object, as an inventory lists it. */
export interface InventoryEntry {
  key: string;
  versionId?: string | undefined;
  isLatest?: boolean | undefined;
  isDeleteMarker?: boolean | undefined;
  size?: number | undefined;
  lastModified?: Date | undefined;
  eTag?: string | undefined;
  storageClass?: string | undefined;
}

/**
 * One column in both formats. Where `value` answers undefined, the CSV cell is left empty.
 */
interface Field {
  csv: string;
  parquet: string;
  type: NonNullable<ColumnSource['type']>;
  /** As Parquet's schema names the type. */
  schema: string;
  value(entry: InventoryEntry): unknown;
}

/**
 * `%s` is where schemaOf puts the column's Parquet name.
 */
const text = { type: 'STRING', schema: 'binary %s (STRING)' } as const;
const flag = { type: 'BOOLEAN', schema: 'boolean %s' } as const;
const always: Field[] = [{ csv: 'Key', parquet: 'key', ...text, value: ({ key }) => key }];
/**
 * Used only if the configuration includes all versions. An entry that leaves these out counts as
 * the latest version and no delete marker, as in the filter of deliverInventory.
 */
const ofVersions: Field[] = [
  { csv: 'VersionId', parquet: 'version_id', ...text, value: ({ versionId = '' }) => versionId },
  { csv: 'IsLatest', parquet: 'is_latest', ...flag, value: ({ isLatest = true }) => isLatest },
  {
    csv: 'IsDeleteMarker',
    parquet: 'is_delete_marker',
    ...flag,
    value: ({ isDeleteMarker = false }) => isDeleteMarker,
  },
];
/**
 * The configuration's OptionalFields are matched against `csv`, so these names must be S3's own.
 * The columns keep the order of this table, whatever order the configuration has.
 */
const optional: Field[] = [
  {
    csv: 'Size',
    parquet: 'size',
    type: 'INT64',
    schema: 'int64 %s',
    // BigInt(undefined) would throw, and delete markers are listed without a size.
    value: ({ size }) => (size === undefined ? undefined : BigInt(size)),
  },
  {
    csv: 'LastModifiedDate',
    parquet: 'last_modified_date',
    type: 'TIMESTAMP',
    schema: 'int64 %s (TIMESTAMP(MILLIS,true))',
    value: ({ lastModified }) => lastModified,
  },
  { csv: 'ETag', parquet: 'e_tag', ...text, value: ({ eTag }) => eTag?.replaceAll('"', '') },
  { csv: 'StorageClass', parquet: 'storage_class', ...text, value: ({ storageClass }) => storageClass },
];

/** Writes a report into the folder of an inventory, as S3 does once a day, and answers the key of its manifest. */
export async function deliverInventory(
  client: S3Client,
  bucket: string,
  id: string,
  {
    entries,
    time = new Date(),
    files = 1,
  }: { entries?: readonly InventoryEntry[]; time?: Date; files?: number } = {},
): Promise<string> {
  const get = new GetBucketInventoryConfigurationCommand({ Bucket: bucket, Id: id });
  const { InventoryConfiguration: inventory } = await client.send(get);
  const { Bucket: arn = '', Prefix = '', Format } = inventory!.Destination!.S3BucketDestination!;
  const isParquet = Format === 'Parquet';
  const hasVersions = inventory!.IncludedObjectVersions === 'All';
  const wanted: readonly string[] = inventory!.OptionalFields ?? [];
  const fields = [
    ...always,
    ...(hasVersions ? ofVersions : []),
    ...optional.filter(({ csv }) => wanted.includes(csv)),
  ];
  // Given entries pass the same filter as listed ones. Without versions, only the latest version
  // of a key counts, and a key whose latest version is a delete marker drops out.
  const listed = (entries ?? (await listEntries(client, bucket))).filter(
    ({ key, isLatest = true, isDeleteMarker = false }) =>
      key.startsWith(inventory!.Filter?.Prefix ?? '') && (hasVersions || (isLatest && !isDeleteMarker)),
  );

  // The greedy pattern cuts up to the last colon, so "arn:aws:s3:::reports" becomes "reports".
  const destination = arn.replace(/^arn:.*:/, '');
  // Dropping an empty prefix avoids a key that starts with a slash.
  const base = [Prefix, bucket, id].filter(Boolean).join('/');
  const put = async (Key: string, Body: Buffer | string) => {
    await client.send(new PutObjectCommand({ Bucket: destination, Key, Body }));
    return { key: Key, size: Buffer.byteLength(Body) };
  };
  // Five entries in two files make three and two. Four entries in three files make two, two and
  // none, and the empty file is still written and listed.
  const perFile = Math.ceil(listed.length / files);
  const written = await Promise.all(
    Array.from({ length: files }, (_, part) => {
      const own = listed.slice(part * perFile, (part + 1) * perFile);
      const name = `${base}/data/${time.getTime()}-${part}`;
      return isParquet
        ? put(`${name}.parquet`, toParquet(bucket, own, fields))
        : put(`${name}.csv.gz`, gzipSync(toCsv(bucket, own, fields)));
    }),
  );
  const manifest = {
    sourceBucket: bucket,
    destinationBucket: `arn:aws:s3:::${destination}`,
    version: '2016-11-30',
    creationTimestamp: String(time.getTime()),
    fileFormat: Format,
    fileSchema: isParquet ? schemaOf(fields) : ['Bucket', ...fields.map(({ csv }) => csv)].join(', '),
    files: written,
  };
  // 2024-05-06T07:08:09.000Z gives "2024-05-06T07-08Z", so reports of the same minute share a
  // manifest key.
  const folder = `${time.toISOString().slice(0, 16).replace(':', '-')}Z`;
  const { key } = await put(`${base}/${folder}/manifest.json`, JSON.stringify(manifest));
  return key;
}

async function listEntries(client: S3Client, Bucket: string): Promise<InventoryEntry[]> {
  const entries: InventoryEntry[] = [];
  // Starts without markers. Later rounds pass both on, since a page can end between two versions
  // of one key.
  for (let place = {}; ; ) {
    const page = await client.send(new ListObjectVersionsCommand({ Bucket, ...place }));
    for (const version of page.Versions ?? [])
      entries.push({
        key: version.Key!,
        versionId: version.VersionId,
        isLatest: version.IsLatest,
        size: version.Size,
        lastModified: version.LastModified,
        eTag: version.ETag,
        storageClass: version.StorageClass,
      });
    for (const { Key, VersionId, IsLatest, LastModified } of page.DeleteMarkers ?? [])
      entries.push({
        key: Key!,
        versionId: VersionId,
        isLatest: IsLatest,
        isDeleteMarker: true,
        lastModified: LastModified,
      });
    if (!page.IsTruncated) return entries;
    place = { KeyMarker: page.NextKeyMarker, VersionIdMarker: page.NextVersionIdMarker };
  }
}

/** Keys are encoded, with a "+" for each blank. */
export function toCsv(
  bucket: string,
  entries: readonly InventoryEntry[],
  fields: readonly Field[] = [...always, ...ofVersions, ...optional],
): string {
  // A real plus becomes %2B and stays distinct from a blank: "a b+c/d" gives "a+b%2Bc/d".
  const encode = (key: string) =>
    encodeURIComponent(key).replaceAll('%2F', '/').replaceAll('%20', '+').replaceAll("'", '%27');
  // Quotes within a cell are doubled, and dates are written in ISO form.
  const cellOf = ({ csv, value }: Field, entry: InventoryEntry) => {
    const found = csv === 'Key' ? encode(entry.key) : value(entry);
    const shown = found instanceof Date ? found.toISOString() : String(found ?? '');
    return `"${shown.replaceAll('"', '""')}"`;
  };
  // There is no header row; the manifest's fileSchema names the columns, with the bucket first
  // here as there.
  return entries
    .map((entry) => `${[`"${bucket}"`, ...fields.map((field) => cellOf(field, entry))].join(',')}\n`)
    .join('');
}

function toParquet(bucket: string, entries: readonly InventoryEntry[], fields: readonly Field[]): Buffer {
  const columnData: ColumnSource[] = [
    { name: 'bucket', type: 'STRING', data: entries.map(() => bucket) },
    ...fields.map(({ parquet, type, value }) => ({
      name: parquet,
      type,
      data: entries.map(value),
      nullable: true,
    })),
  ];
  return Buffer.from(parquetWriteBuffer({ columnData, rowGroupSize: 100 }));
}

/**
 * The size column, for example, becomes "optional int64 size;".
 */
function schemaOf(fields: readonly Field[]): string {
  const columns = fields.map(({ parquet, schema }) => `optional ${schema.replace('%s', parquet)};`);
  return `message s3.inventory { required binary bucket (STRING); ${columns.join(' ')} }`;
}
