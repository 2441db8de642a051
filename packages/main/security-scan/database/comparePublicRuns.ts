/*
 * Compares the open public findings of two scans by reading both lists and taking the difference
 * in each direction. Rows match on key, category and detector together, and one that is no longer
 * open counts as absent from its scan.
 */
import {
  PUBLIC_FINDING_CATEGORIES,
  type PublicRunComparison,
} from '@corvane/bridge/security-scan/findings.ts';
import type { Sql } from '../../sqlite/sql.ts';

interface PublicRow {
  key: string;
  category: string;
  detector: string;
}

const mostSamples = 25;

/** What of a bucket has become public since an earlier scan, and what no longer is. */
export function comparePublicRuns(
  sql: Sql,
  currentRunId: string,
  previousRunId: string,
): PublicRunComparison {
  const current = publicRows(sql, currentRunId);
  const previous = publicRows(sql, previousRunId);
  const added = without(current, previous);
  // A finding about the bucket itself has an empty key, which sorts first, and is shown by its
  // detector instead.
  return {
    newlyPublic: added.length,
    resolvedPublic: without(previous, current).length,
    sampleKeys: added.slice(0, mostSamples).map(({ key, detector }) => key || `[bucket] ${detector}`),
  };
}

function publicRows(sql: Sql, runId: string): PublicRow[] {
  return sql.all<PublicRow>`
    SELECT key, category, detector FROM pii_findings
    WHERE run_id = ${runId} AND status = 'open'
      AND category IN (SELECT value FROM json_each(${JSON.stringify(PUBLIC_FINDING_CATEGORIES)}))
    ORDER BY key, rowid`;
}

function without(rows: PublicRow[], others: PublicRow[]): PublicRow[] {
  // As JSON the three parts stay apart: joined by spaces, "a b" with "c" would equal "a" with "b
  // c".
  const nameOf = ({ key, category, detector }: PublicRow) => JSON.stringify([key, category, detector]);
  const known = new Set(others.map(nameOf));
  return rows.filter((row) => !known.has(nameOf(row)));
}
