/*
 * Builds one SQL condition from a pattern, an optional prefix and, for rare text, a list of row
 * ids, then runs it twice: for a capped count and for the first rows by key. The ids only narrow
 * the search, and LIKE still decides what matches.
 */
import { behind } from './browseFolder.ts';
import { amongRare, escapeLike } from './rareWords.ts';
import type { ReportFile } from './reportFile.ts';
import { isCurrent } from './reportTables.ts';

export interface KeyQuestion {
  pattern: string;
  prefix?: string | undefined;
  limit: number;
  /** Matches are counted up to here. */
  countCap?: number | undefined;
}

export interface FoundKeys {
  totalMatched: number;
  countCapped: boolean;
  rows: { key: string; size: number | null; lastModified: number | null; storageClass: string | null }[];
}

/** Finds current objects by a piece of their keys. Only the letters A to Z count in both cases. */
export function searchKeys(report: ReportFile, question: KeyQuestion): FoundKeys {
  const { pattern, prefix, limit, countCap = 10_000 } = question;
  const rare = amongRare(report, pattern);
  const condition = [
    isCurrent,
    "key LIKE ? ESCAPE '\\'",
    ...(prefix ? ['key >= ? AND key < ?'] : []),
    ...(rare ? [rare.condition] : []),
  ].join(' AND ');
  // In the order of the placeholders above; the limit of each statement comes last.
  const values = [
    `%${escapeLike(pattern)}%`,
    ...(prefix ? [prefix, behind(prefix)] : []),
    ...(rare ? [rare.value] : []),
  ];
  // One more than the cap is enough to tell "exactly 10,000" from "more", without counting the
  // rest.
  const [counted] = report.all<{ count: number }>(
    `SELECT count(*) AS count FROM (SELECT 1 FROM objects WHERE ${condition} LIMIT ?)`,
    [...values, countCap + 1],
  );
  const rows = report.all<FoundKeys['rows'][number]>(
    `SELECT key, size, last_modified AS lastModified, storage_class AS storageClass FROM objects
     WHERE ${condition} ORDER BY key LIMIT ?`,
    [...values, limit],
  );
  const { count } = counted!;
  return { totalMatched: Math.min(count, countCap), countCapped: count > countCap, rows };
}
