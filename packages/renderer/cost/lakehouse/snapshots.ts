import type { ResultColumn, ResultRow } from '@corvane/bridge/cost/athena.ts';
import { quoteAthenaIdentifier } from '../queries/quoteAthenaIdentifier.ts';

/** The table as a change has left it. */
export interface Snapshot {
  id: string;
  /** As ISO text; missing where Athena writes it in another way. */
  committedAt: string | undefined;
  /** What the change did, as in "append". */
  operation: string;
}

/** Asks for a table's snapshots, the newest first. */
export function snapshotsQuery(catalog: string, namespace: string, table: string): string {
  const address = [catalog, namespace, `${table}$snapshots`].map(quoteAthenaIdentifier).join('.');
  return `SELECT snapshot_id, committed_at, operation\nFROM ${address}\nORDER BY committed_at DESC`;
}

/** Reads what that query has found. */
export function readSnapshots({
  columns,
  rows,
}: {
  columns: readonly ResultColumn[];
  rows: readonly ResultRow[];
}): Snapshot[] {
  const placeOf = (name: string) => columns.findIndex((column) => column.name === name);
  const [id, time, operation] = [placeOf('snapshot_id'), placeOf('committed_at'), placeOf('operation')];
  return rows.map((row) => ({
    id: row[id] ?? '',
    committedAt: isoTime(row[time] ?? ''),
    operation: row[operation] ?? '',
  }));
}

/** Athena writes "2026-12-25 10:30:00.000 UTC". */
function isoTime(written: string): string | undefined {
  const time = written.replace(' ', 'T').replace(/ UTC$/, 'Z');
  return Number.isNaN(Date.parse(time)) ? undefined : time;
}
