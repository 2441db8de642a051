import { type Answer, answerOf } from './answerOf.ts';

type ItemsOf<Reply, Field extends string> =
  Answer<Reply> extends Record<Field, readonly (infer Item)[]> ? Item[] : never;

/**
 * Reads a listing to its end: the field holds a page's items, and the cursor's where the next one begins. It fails where a
 * service leads round and round, or has more pages than anybody reads, so that no part of a list is taken for the whole.
 */
export async function collectAllPages<Reply, Field extends string>(
  readPage: (cursor: string | undefined) => Promise<Reply>,
  field: Field,
  maxPages = 100,
  cursorField = 'nextToken',
): Promise<ItemsOf<Reply, Field>> {
  const items: unknown[] = [];
  const cursors = new Set<string>();
  let cursor: string | undefined;
  for (let count = 0; count < maxPages; count++) {
    const page = (await answerOf(readPage(cursor), `Could not load ${field}`)) as Record<string, unknown>;
    items.push(...(page[field] as unknown[]));
    cursor = page[cursorField] as string | undefined;
    if (!cursor) return items as ItemsOf<Reply, Field>;
    if (cursors.has(cursor)) throw new Error(`Service returned a repeated ${field} cursor`);
    cursors.add(cursor);
  }
  throw new Error(`${field} inventory exceeded ${maxPages} pages`);
}
