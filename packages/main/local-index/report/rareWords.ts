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
  const runs = runsOfThree(text);
  if (!runs.length) return undefined;
  // Runs that are in many keys take the most time, and rule out the least.
  const rare = runs.filter((run) => rowsWith(report, [run]).count <= mostRows);
  const { count, ids } = rowsWith(report, rare.length ? rare : runs);
  if (count > mostRows) return undefined;
  return { condition: 'objects.rowid IN (SELECT value FROM json_each(?))', value: ids };
}

/** The rows whose keys have all these runs in them, wherever; no more than it takes to see that there are many. */
function rowsWith({ sql }: ReportFile, runs: readonly string[]): { count: number; ids: string } {
  const words = runs.map((run) => `"${run.replaceAll('"', '""')}"`).join(' AND ');
  return sql.get<{ count: number; ids: string }>`
    SELECT count(*) AS count, json_group_array(id) AS ids
    FROM (SELECT rowid AS id FROM trigrams WHERE trigrams MATCH ${words} LIMIT ${mostRows + 1})`!;
}

/** The runs of three letters that make up a text: each further one would take time, and rule out little. */
function runsOfThree(text: string): string[] {
  const letters = [...text];
  const last = letters.length - 3;
  if (last < 0) return [];
  const starts = letters.flatMap((_, place) => (place % 3 ? [] : Math.min(place, last)));
  return [...new Set(starts.map((start) => letters.slice(start, start + 3).join('')))];
}
