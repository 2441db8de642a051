import type {
  FindingCounts,
  FindingPage,
  FindingQuery,
  PiiFinding,
} from '@corvane/bridge/security-scan/findings.ts';
import { numberWithin } from '../../requests/inputs.ts';
import type { Sql } from '../../sqlite/sql.ts';
import { withoutNulls } from '../../sqlite/withoutNulls.ts';

const pageSize = numberWithin(1, 1000, Math.trunc);
const startAt = numberWithin(0, Number.MAX_SAFE_INTEGER, Math.trunc);

export function insertFinding(sql: Sql, finding: PiiFinding): void {
  const { id, runId, bucket, key, versionId, severity, category, detector, status, createdAt } = finding;
  const { evidence = null, bytePosition = null, sizeBytes = null, lastModified = null } = finding;
  sql.run`
    INSERT INTO pii_findings (id, run_id, bucket, key, version_id, severity, category, detector, evidence,
      byte_position, size_bytes, last_modified, status, created_at)
    VALUES (${id}, ${runId}, ${bucket}, ${key}, ${versionId}, ${severity}, ${category}, ${detector}, ${evidence},
      ${bytePosition}, ${sizeBytes}, ${lastModified}, ${status}, ${createdAt})`;
}

/** One page of a scan's findings, the most severe first. */
export function readFindings(sql: Sql, query: FindingQuery): FindingPage {
  const { runId, limit, offset } = query;
  const severity = query.severity || null;
  const category = query.category || null;
  const status = (query.statusFilter !== 'all' && query.statusFilter) || null;
  const { totalMatched } = sql.get<{ totalMatched: number }>`
    SELECT count(*) AS totalMatched FROM pii_findings
    WHERE run_id = ${runId} AND severity = coalesce(${severity}, severity)
      AND category = coalesce(${category}, category) AND status = coalesce(${status}, status)`!;
  const rows = sql.all<PiiFinding>`
    SELECT id, run_id AS runId, bucket, key, version_id AS versionId, severity, category, detector, evidence,
      byte_position AS bytePosition, size_bytes AS sizeBytes, last_modified AS lastModified, status,
      created_at AS createdAt
    FROM pii_findings
    WHERE run_id = ${runId} AND severity = coalesce(${severity}, severity)
      AND category = coalesce(${category}, category) AND status = coalesce(${status}, status)
    ORDER BY CASE severity WHEN 'high' THEN 0 WHEN 'medium' THEN 1 WHEN 'low' THEN 2 ELSE 3 END, created_at, rowid
    LIMIT ${pageSize(limit, 200)} OFFSET ${startAt(offset, 0)}`;
  return { totalMatched, rows: rows.map(withoutNulls) };
}

/** Counts what is still open. */
export function countFindings(sql: Sql, runId: string): FindingCounts {
  const count = { high: 0, medium: 0, low: 0 };
  for (const { severity, found } of sql.all<{ severity: keyof typeof count; found: number }>`
    SELECT severity, count(*) AS found FROM pii_findings
    WHERE run_id = ${runId} AND status = 'open' GROUP BY severity`)
    if (severity in count) count[severity] = found;
  const byCategory = sql.all<{ category: string; count: number }>`
    SELECT category, count(*) AS count FROM pii_findings
    WHERE run_id = ${runId} AND status = 'open' GROUP BY category ORDER BY count DESC, category`;
  return { total: count.high + count.medium + count.low, ...count, byCategory };
}

/** A finding, and the server that has its bucket. */
export function readFinding(sql: Sql, id: string): (PiiFinding & { server: string }) | undefined {
  const row = sql.get<PiiFinding & { server: string }>`
    SELECT pii_findings.id, run_id AS runId, pii_findings.bucket, key, version_id AS versionId, severity, category,
      detector, evidence, byte_position AS bytePosition, size_bytes AS sizeBytes, last_modified AS lastModified,
      pii_findings.status, created_at AS createdAt, server
    FROM pii_findings JOIN pii_scans ON pii_scans.id = run_id WHERE pii_findings.id = ${id}`;
  return row && withoutNulls(row);
}
