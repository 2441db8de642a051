/*
 * Keeps the history of inventory runs in `inventory_runs`. A run goes in as 'running', `updateRun`
 * records how it ended, and `failRunsOfBefore` closes those that never got that far. Each function
 * works on the `Sql` it is handed, so a caller can put other statements beside it, as `publish`
 * does. On the way out, `toRun` turns rows back into runs.
 */
import type { InventoryRun } from '@corvane/bridge/local-index/inventory.ts';
import type { Sql } from '../../sqlite/sql.ts';

/** What is known of a run when it begins. */
export type NewRun = Pick<
  InventoryRun,
  'id' | 'bucket' | 'inventoryId' | 'manifestKey' | 'manifestCreationTimestamp' | 'fields'
> & { prefix?: string | undefined };

/**
 * A row as SQLite gives it: the list of fields is JSON text there.
 */
interface RunRow extends Omit<InventoryRun, 'fields'> {
  fields: string | null;
}

export function insertRun(sql: Sql, run: NewRun): void {
  const { id, bucket, inventoryId, manifestKey = null, manifestCreationTimestamp = null, prefix = '' } = run;
  const fields = run.fields ? JSON.stringify(run.fields) : null;
  sql.run`
    INSERT INTO inventory_runs
      (id, bucket, inventory_id, manifest_key, manifest_creation_timestamp, started_at, status, fields, prefix)
    VALUES (${id}, ${bucket}, ${inventoryId}, ${manifestKey}, ${manifestCreationTimestamp}, ${Date.now()}, 'running',
      ${fields}, ${prefix})`;
}

export function updateRun(
  sql: Sql,
  id: string,
  status: InventoryRun['status'],
  { objectCount, totalBytes, error }: { objectCount?: number; totalBytes?: number; error?: string },
): void {
  // Sets every one of these columns, so whatever the caller leaves out becomes null: a run that
  // ends with just an error has no counts, even if some were written before.
  sql.run`
    UPDATE inventory_runs SET completed_at = ${Date.now()}, status = ${status},
      object_count = ${objectCount ?? null}, total_bytes = ${totalBytes ?? null}, error = ${error ?? null}
    WHERE id = ${id}`;
}

/** The program has ended while these ran. */
export function failRunsOfBefore(sql: Sql): void {
  // A time or an error that is already there is kept.
  sql.run`
    UPDATE inventory_runs SET status = 'failed', completed_at = coalesce(completed_at, ${Date.now()}),
      error = coalesce(error, 'Process exited before completion')
    WHERE status = 'running'`;
}

/** The latest first; only those that have ended in one way when that is given. */
export function readRuns(
  sql: Sql,
  bucket: string,
  limit: number,
  status: InventoryRun['status'] | null = null,
): InventoryRun[] {
  // Without a status the condition compares the column with itself, which holds for every row, as
  // it is never null. Of runs begun in the same millisecond, the one inserted last comes first.
  return sql.all<RunRow>`
    SELECT id, bucket, inventory_id AS inventoryId, manifest_key AS manifestKey,
      manifest_creation_timestamp AS manifestCreationTimestamp, started_at AS startedAt,
      completed_at AS completedAt, object_count AS objectCount, total_bytes AS totalBytes, status, error, fields, prefix
    FROM inventory_runs WHERE bucket = ${bucket} AND status = coalesce(${status}, status)
    ORDER BY started_at DESC, rowid DESC LIMIT ${limit}`.map(toRun);
}

function toRun({ fields, ...row }: RunRow): InventoryRun {
  // Columns that are null are left out altogether, while a count of 0 stays.
  const known = Object.fromEntries(Object.entries(row).filter(([, value]) => value !== null));
  return { ...(known as unknown as RunRow), fields: listIn(fields) };
}

/** Nothing for a damaged value: the run is told of all the same. */
function listIn(text: string | null): string[] | undefined {
  // A null column ends up as undefined too, by way of the catch.
  try {
    const value: unknown = JSON.parse(text ?? '');
    return Array.isArray(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
