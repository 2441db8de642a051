/*
 * Checks the parts of a table request that need no look at AWS, and throws at the first that does
 * not hold. The chosen compression is not among them. Columns are checked before partition keys,
 * which are compared with them by name.
 */
import { type CreateTableRequest, type TableColumn, tableFormats } from '@corvane/bridge/cost/glue.ts';
import { isKey, isListOf, isText, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

/** Fails with a sentence for the user unless a table can be made of what the window has sent. */
export function checkTable(request: CreateTableRequest): void {
  const { tableName, database, s3Location, format, columns, partitionKeys, skipHeader } = request;
  const isNamed = [tableName, database, s3Location].every(isKey);
  requireInput(isNamed, 'tableName, database, and s3Location are required');
  requireInput(columns?.length, 'At least one column definition is required');
  requireInput(isListOf(isColumn)(columns), 'Each column needs a name and a type');
  requireInput(tableFormats.includes(format), `Unsupported format: ${format}`);
  requireInput(
    skipHeader === undefined || Number.isSafeInteger(skipHeader),
    'The number of header lines must be a whole number',
  );
  checkPartitionKeys(partitionKeys ?? [], columns);
}

function isColumn(column: unknown): column is TableColumn {
  return isRecord(column) && isText(column.name) && isText(column.type);
}

function checkPartitionKeys(keys: readonly TableColumn[], columns: readonly TableColumn[]): void {
  // Names that differ only in case or outer spaces count as the same: with the column id, the
  // partition key "ID " becomes id and is refused.
  const plain = (name: string) => name.trim().toLowerCase();
  const data = new Set(columns.map(({ name }) => plain(name)));
  const known = new Set<string>();
  for (const key of keys) {
    // The shape comes first, as trimming a name that is not text would throw. Blank names and
    // types are refused too.
    const isWhole = isColumn(key) && key.name.trim() && key.type.trim();
    requireInput(isWhole, 'Each partition key needs a name and a type');
    const name = plain(key.name);
    requireInput(!data.has(name), `Partition key "${key.name}" must not also be a data column`);
    requireInput(!known.has(name), `Partition key "${key.name}" is listed twice`);
    // Added only after the check, or each key would collide with itself.
    known.add(name);
  }
}
