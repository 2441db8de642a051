/*
 * Maps Athena's rows to search hits by column name, whatever the order or case of the columns.
 */
import type { ResultColumn, ResultRow } from '@corvane/bridge/cost/athena.ts';
import type { KeySearchHit } from '@corvane/bridge/objects/browsing.ts';

/** The objects that a query for keys has found. */
export function readFoundKeys(columns: readonly ResultColumn[], rows: readonly ResultRow[]): KeySearchHit[] {
  const places = new Map(columns.map(({ name }, place) => [name.toLowerCase(), place]));
  return rows.flatMap((row) => {
    // A missing column looks up place -1, which gives undefined and so an empty text, just like
    // null.
    const cell = (name: string) => row[places.get(name) ?? -1] ?? '';
    const key = cell('key');
    if (!key) return [];
    return {
      key,
      size: Number(cell('size')) || 0,
      lastModified: isoTime(cell('last_modified_date')),
      isFolder: key.endsWith('/'),
    };
  });
}

/** Athena writes "2026-05-01 10:00:00.000 UTC". */
function isoTime(text: string): string {
  const time = new Date(text.replace(' UTC', 'Z').replace(' ', 'T'));
  // `toISOString` throws on an invalid date, hence the check first.
  return Number.isNaN(time.getTime()) ? '' : time.toISOString();
}
