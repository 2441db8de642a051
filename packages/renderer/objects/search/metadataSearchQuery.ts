import type { S3MetadataStatus } from '@corvane/bridge/bucket-settings/metadataTables.ts';
import { quoteAthenaIdentifier } from '../../cost/index.ts';
import { isMetadataTableActive } from './chooseSearchSource.ts';

/**
 * The query for the keys that contain a text, whatever its case. The table also has old versions and deletions: only the newest
 * entry of a key tells whether there is an object. Whatever the text is, it stays a text to look for.
 */
export function buildMetadataSearchQuery(
  status: S3MetadataStatus | undefined,
  text: string,
  limit = 50,
): string {
  if (!isMetadataTableActive(status)) throw new Error('The S3 Metadata inventory table is not active yet');
  const part = text.trim();
  if (!part) throw new Error('Enter text to search for');
  if (part.length > 1024) throw new Error('Search text is too long');
  const table = ['s3tablescatalog/aws-s3', status!.namespace!, status!.inventoryTable!.name!];
  const pattern = part
    .toLowerCase()
    .replace(/[\\%_]/g, '\\$&')
    .replaceAll("'", "''");
  return `\
SELECT key, size, last_modified_date, storage_class
FROM (
  SELECT key, size, last_modified_date, storage_class, is_delete_marker,
    row_number() OVER (PARTITION BY key ORDER BY sequence_number DESC) AS newest_first
  FROM ${table.map(quoteAthenaIdentifier).join('.')}
  WHERE lower(key) LIKE '%${pattern}%' ESCAPE '\\'
)
WHERE newest_first = 1 AND is_delete_marker = false
ORDER BY key
LIMIT ${Math.min(1000, Math.max(1, Math.floor(limit)))}`;
}
