import { answerOf } from './answerOf.ts';

/** A listing's answer: its items under one name, and where the next page begins under another. */
type Page<Item, Field extends string, Cursor extends string> =
  | ({ success: true } & Record<Field, readonly Item[]> & { [Name in Cursor]?: string | undefined })
  | { success: false; error: string };

/**
 * Reads a listing to its end. It fails where a service leads round and round, or has more pages than anybody reads, so that a
 * list is never shown as whole when it is not.
 */
export async function collectAllPages<Item, Field extends string, Cursor extends string = 'nextToken'>(
  readPage: (cursor: string | undefined) => Promise<Page<Item, NoInfer<Field>, NoInfer<Cursor>>>,
  field: Field,
  maxPages = 100,
  cursorField = 'nextToken' as Cursor,
): Promise<Item[]> {
  const items: Item[] = [];
  const cursors = new Set<string>();
  let cursor: string | undefined;
  for (let count = 0; count < maxPages; count++) {
    const page = await answerOf(readPage(cursor), `Could not load ${field}`);
    items.push(...(page[field] as readonly Item[]));
    cursor = page[cursorField] as string | undefined;
    if (!cursor) return items;
    if (cursors.has(cursor)) throw new Error(`Service returned a repeated ${field} cursor`);
    cursors.add(cursor);
  }
  throw new Error(`${field} inventory exceeded ${maxPages} pages`);
}
