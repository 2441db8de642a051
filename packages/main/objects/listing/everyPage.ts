import { inThousands } from '../../inThousands.ts';
import { invalidAnswer, mostEmptyPages } from './refuseListing.ts';

interface ListedPage<Entry, Place> {
  entries: Entry[];
  /** Where the next page begins; none behind the last one. */
  next: Place | undefined;
}

/**
 * Goes through a listing: each page is asked for once the one before has been dealt with. Fails where a server leads round and
 * round, for whoever deletes what is listed would never end.
 */
export async function* everyPage<Entry extends object, Place>(
  list: (place?: Place) => Promise<ListedPage<Entry, Place>>,
): AsyncGenerator<Entry[]> {
  let place: Place | undefined;
  let emptyPages = 0;
  // No entry comes twice, so one that is kept for ever longer finds a circle of any length.
  let kept: string | undefined;
  for (let count = 1, keptUntil = 1; ; count += 1) {
    const { entries, next } = await list(place);
    const first = entries[0] && JSON.stringify(entries[0]);
    if (first && first === kept)
      throw invalidAnswer('The listing does not end: the server sends the same page again and again.');
    if (count === keptUntil) {
      kept = first;
      keptUntil *= 2;
    }
    emptyPages = first ? 0 : emptyPages + 1;
    if (next && emptyPages > mostEmptyPages)
      throw invalidAnswer(
        `The listing does not end: the server sent ${inThousands(mostEmptyPages)} empty pages in a row.`,
      );
    yield entries;
    if (!next) return;
    place = next;
  }
}
