/*
 * Reads a table's columns from Glue, infers columns from the files at its location, and returns
 * both lists with a state; matching them up is left to the caller.
 */
import type { Glue } from '@aws-sdk/client-glue';
import type { S3Client } from '@aws-sdk/client-s3';
import type { AuditedTable } from '@corvane/bridge/cost/tables.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { readTable } from '../catalog/readCatalog.ts';
import { inferTable } from './inferTable.ts';

/** Compares what the Glue catalog says of a table with what its files hold. */
export async function auditTable(
  glue: Glue,
  client: () => S3Client,
  { database, table: name }: { database: string; table: string },
): Promise<AuditedTable> {
  const { table } = await readTable(glue, database, name);
  const columns = table.columns.map(({ name = '', type = 'string' }) => ({ name, type }));
  const [, bucket, folder = ''] = /^s3a?:\/\/([^/]+)\/?(.*)$/is.exec(table.location ?? '') ?? [];
  const canBeRead = /^(csv|json|parquet)$/i.test(table.classification ?? '');
  if (!bucket || !canBeRead) return { state: 'skipped', columns, found: [] };
  try {
    const { columns: found, headerLines, format } = await inferTable(client, bucket, folder);
    // Without names in the files, only the places of their columns can be compared.
    const isUnnamed = format !== 'JSON' && format !== 'PARQUET' && headerLines === 0;
    // Found columns beyond those of the catalog keep their inferred name, such as column_3.
    return {
      state: 'sampled',
      columns,
      found: isUnnamed
        ? found.map((column, place) => ({ ...column, name: columns[place]?.name ?? column.name }))
        : found,
    };
  } catch (error) {
    // Only an empty folder is a result of its own; other failures go to the caller.
    if (hasCode(error, 'EmptyFolder')) return { state: 'empty', columns, found: [] };
    throw error;
  }
}
