/*
 * Writes and reads the rows of scans. A scan is inserted as running, with its options as JSON, and
 * gets its status, totals and end time when it ends; one that never got there is failed later in
 * bulk. Both ways of reading share one mapping from columns to the shape used outside, where null
 * becomes undefined.
 */
import type { PiiScan, PiiScanRecord } from '@corvane/bridge/security-scan/scans.ts';
import type { Sql } from '../../sqlite/sql.ts';

/** What is known of a scan when it begins. */
export interface NewScan extends Pick<PiiScan, 'id' | 'bucket' | 'region'> {
  /** As the signed-in owner names it. */
  server: string;
  options: PiiScanRecord;
}

/** How a scan has ended. */
export interface ScanSummary
  extends Pick<PiiScan, 'totalObjectsScanned' | 'totalFindings' | 'totalBytesSampled' | 'error'> {}

export function insertScan(sql: Sql, { id, server, bucket, region, options }: NewScan): void {
  // The totals are not given here and start at 0 by the defaults of the table.
  sql.run`
    INSERT INTO pii_scans (id, server, bucket, region, started_at, status, options_json)
    VALUES (${id}, ${server}, ${bucket}, ${region}, ${Date.now()}, 'running', ${JSON.stringify(options)})`;
}

export function endScan(sql: Sql, id: string, status: PiiScan['status'], summary: ScanSummary): void {
  // SQLite cannot bind undefined, so a missing error becomes null, which also clears one stored
  // before.
  const { totalObjectsScanned, totalFindings, totalBytesSampled, error = null } = summary;
  sql.run`
    UPDATE pii_scans SET completed_at = ${Date.now()}, status = ${status}, error = ${error},
      total_objects_scanned = ${totalObjectsScanned}, total_findings = ${totalFindings},
      total_bytes_sampled = ${totalBytesSampled}
    WHERE id = ${id}`;
}

/** The program has ended while these ran. */
export function failScansOfBefore(sql: Sql): void {
  // The total of findings is otherwise written only when a scan ends, so it is counted from the
  // rows here: a scan cut off after storing one finding gets 1, not 0. The totals of objects and
  // bytes stay as they are, and `coalesce` keeps an end time or error already there.
  sql.run`
    UPDATE pii_scans SET status = 'failed', completed_at = coalesce(completed_at, ${Date.now()}),
      error = coalesce(error, 'Process exited before completion'),
      total_findings = (SELECT count(*) FROM pii_findings WHERE run_id = pii_scans.id)
    WHERE status = 'running'`;
}

/** The newest first. */
export function readScans(sql: Sql, server: string, bucket: string, limit: number): PiiScan[] {
  // Scans that began in the same millisecond are told apart by rowid, the later insert first.
  return sql.all<ScanRow>`
    SELECT * FROM pii_scans WHERE server = ${server} AND bucket = ${bucket}
    ORDER BY started_at DESC, rowid DESC LIMIT ${limit}`.map(scanOf);
}

export function readScan(sql: Sql, id: string): PiiScan | undefined {
  const row = sql.get<ScanRow>`SELECT * FROM pii_scans WHERE id = ${id}`;
  return row && scanOf(row);
}

interface ScanRow extends Pick<PiiScan, 'id' | 'bucket' | 'region' | 'status'> {
  started_at: number;
  completed_at: number | null;
  total_objects_scanned: number;
  total_findings: number;
  total_bytes_sampled: number;
  options_json: string | null;
  error: string | null;
}

/**
 * `SELECT *` brings the server as well; it ends up in `row` and is not passed on.
 */
function scanOf({ id, bucket, region, status, ...row }: ScanRow): PiiScan {
  return {
    id,
    bucket,
    region,
    status,
    startedAt: row.started_at,
    completedAt: row.completed_at ?? undefined,
    totalObjectsScanned: row.total_objects_scanned,
    totalFindings: row.total_findings,
    totalBytesSampled: row.total_bytes_sampled,
    optionsJson: row.options_json ?? undefined,
    error: row.error ?? undefined,
  };
}
