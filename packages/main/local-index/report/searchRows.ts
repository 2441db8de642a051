/*
 * Compiles a filter into a condition with bound values, narrows it by row ids where a text in it
 * is rare, and reads the full count and one page with the same condition. Without a filter, every
 * row matches.
 */
import type { InventoryObjectRow, InventorySearchRequest } from '@corvane/bridge/local-index/inventory.ts';
import { compileInventoryFilter, textsIn } from './compileInventoryFilter.ts';
import { amongRare } from './rareWords.ts';
import type { ReportFile } from './reportFile.ts';

export interface RowQuestion extends Omit<InventorySearchRequest, 'bucket'> {
  limit: number;
  offset: number;
}

type Row = { [Name in keyof InventoryObjectRow]: InventoryObjectRow[Name] | null };

const columns = `key, version_id AS versionId, size, last_modified AS lastModified, storage_class AS storageClass, etag,
  is_latest AS isLatest, is_delete_marker AS isDeleteMarker, encryption_status AS encryptionStatus`;

/** One sorted page of the rows that a filter lets through, and how many these are. */
export function searchRows(
  report: ReportFile,
  { filter, limit, offset, orderBy, orderDir }: RowQuestion,
): { totalMatched: number; rows: InventoryObjectRow[] } {
  const { condition, values } = filter ? compileInventoryFilter(filter) : { condition: 'TRUE', values: [] };
  // Texts that are not rare drop out and the first rare one is used. It is joined to the whole
  // filter by AND, so textsIn may give only texts that every match has in its key.
  const [rare] = (filter ? textsIn(filter) : []).flatMap((text) => amongRare(report, text) ?? []);
  // The parentheses keep an OR inside the filter from escaping the narrowing.
  const where = rare ? `${rare.condition} AND (${condition})` : condition;
  const bound = rare ? [rare.value, ...values] : values;
  // A column can't be bound as a value, so its name is looked up here; with no order given, rows
  // are sorted by key.
  const order = { size: 'size', lastModified: 'last_modified' }[orderBy as string] ?? 'key';
  const [counted] = report.all<{ count: number }>(
    `SELECT count(*) AS count FROM objects WHERE ${where}`,
    bound,
  );
  const rows = report.all<Row>(
    `SELECT ${columns} FROM objects WHERE ${where}
     ORDER BY ${order} ${orderDir === 'desc' ? 'DESC' : 'ASC'} LIMIT ? OFFSET ?`,
    [...bound, limit, offset],
  );
  return { totalMatched: counted!.count, rows: rows.map(withoutNull) };
}

/**
 * Missing values are NULL in the table but absent fields in the result.
 */
function withoutNull(row: Row): InventoryObjectRow {
  const entries = Object.entries(row).filter(([, value]) => value !== null);
  return Object.fromEntries(entries) as unknown as InventoryObjectRow;
}
