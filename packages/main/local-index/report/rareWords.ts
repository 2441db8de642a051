import type { ReportFile } from './reportFile.ts';

/** In more keys than this a word is found faster along them. */
const mostRows = 10_000;

/** The text as LIKE takes it, with "\" as the escape character. */
export const escapeLike = (text: string) => text.replaceAll(/[\\%_]/g, '\\$&');

/**
 * The condition that a row is among the few with a text in their keys, as far as that can be told quickly: it lets through others,
 * too. Nothing for a text that is in many keys, or too short to tell.
 */
export function amongRare(
  report: ReportFile,
  text: string,
): { condition: string; value: string } | undefined {
  // Here "%" and "_" stand for anything: this index does not know how to escape them.
  if (!text.split(/[%_]/).some((run) => [...run].length >= 3)) return undefined;
  const rows = report.sql.all<{ id: number }>`
    SELECT rowid AS id FROM trigrams WHERE key LIKE ${`%${text}%`} LIMIT ${mostRows + 1}`;
  if (rows.length > mostRows) return undefined;
  return {
    condition: 'objects.rowid IN (SELECT value FROM json_each(?))',
    value: JSON.stringify(rows.map(({ id }) => id)),
  };
}
