import type {
  MetadataTable,
  S3MetadataQueries,
  S3MetadataStatus,
} from '@corvane/bridge/bucket-settings/metadataTables.ts';

/** The object that queries for annotations ask for. */
export interface QueriedObject {
  bucketName: string;
  key: string;
}

/** The queries for Athena over the tables that a bucket has by now; without an object they ask for all. */
export function metadataQueries(status: S3MetadataStatus, object?: QueriedObject): S3MetadataQueries {
  const inventory = tableName(status, status.inventoryTable);
  const hasAnnotations = status.annotationTable?.state !== 'DISABLED';
  const annotations = hasAnnotations && tableName(status, status.annotationTable);
  const journal = annotations && tableName(status, status.journalTable);
  return {
    query: inventory && inventoryQuery(inventory),
    annotationQuery: annotations ? annotationQuery(annotations, object) : undefined,
    annotationJournalQuery: journal ? annotationJournalQuery(journal, object) : undefined,
  };
}

const inventoryQuery = (table: string) => `\
SELECT bucket, key, version_id, size, last_modified_date, storage_class, encryption_status
FROM ${table}
WHERE is_delete_marker = false
ORDER BY last_modified_date DESC
LIMIT 100;`;

function annotationQuery(table: string, object?: QueriedObject): string {
  const condition = object
    ? `
WHERE bucket = ${sqlString(object.bucketName)}
  AND object_key = ${sqlString(object.key)}`
    : '';
  return `\
SELECT bucket, object_key, name, text_value
FROM ${table}${condition}
LIMIT 100;`;
}

/** The changes of the last day. */
function annotationJournalQuery(table: string, object?: QueriedObject): string {
  const condition = object ? `\n  AND key = ${sqlString(object.key)}` : '';
  return `\
SELECT bucket, key, version_id, record_timestamp, record_type, annotation.name AS annotation_name
FROM ${table}
WHERE annotation.name IS NOT NULL
  AND record_type IN ('CREATE_ANNOTATION', 'DELETE_ANNOTATION')
  AND record_timestamp >= current_timestamp - INTERVAL '1' DAY${condition}
ORDER BY record_timestamp DESC
LIMIT 100;`;
}

/** How Athena is told of a table; nothing as long as there is none. */
function tableName({ namespace }: S3MetadataStatus, table?: MetadataTable): string | undefined {
  if (!namespace || !table?.name) return undefined;
  return ['s3tablescatalog/aws-s3', namespace, table.name].map(quoteIdentifier).join('.');
}

// Whatever the names are, they stay names.
const quoteIdentifier = (name: string) => `"${name.replaceAll('"', '""')}"`;
const sqlString = (text: string) => `'${text.replaceAll("'", "''")}'`;
