import { MAX_KEYS_PER_DELETE } from '../deleteKeys.ts';
import { invalidAnswer, refuseEmptyPages } from './refuseListing.ts';

interface ListedPage<Entry, Place> {
  entries: Entry[];
  /** Where the next page begins; none behind the last one. */
  next: Place | undefined;
}

/**
 * Goes through a listing whose entries are deleted on the way, and hands out at most as many at once as one request deletes:
 * the pages of other servers may be longer. While a page is dealt with, the next one is on its way already.
 * Fails where a server leads round and round, as that would never end.
 */
export async function* everyPage<Entry extends object, Place>(
  list: (place?: Place) => Promise<ListedPage<Entry, Place>>,
): AsyncGenerator<Entry[]> {
  const ask = async (place?: Place) => {
    const page = await list(place);
    return { ...page, ids: new Set(page.entries.map((entry) => JSON.stringify(entry))) };
  };
  let place: Place | undefined;
  let coming = ask();
  let before = new Set<string>();
  let emptyPages = 0;
  // Each entry comes once, so one that is kept for longer and longer finds a circle of any length.
  let kept: string | undefined;
  for (let count = 1, keptUntil = 1; ; count += 1) {
    let page = await coming;
    // Some servers begin with what they have listed before, unless it is gone by then.
    if (!page.ids.isDisjointFrom(before)) page = await ask(place);
    const { entries, next, ids } = page;
    const [first] = ids;
    if (first && first === kept)
      throw invalidAnswer('The listing does not end: the server sends the same page again and again.');
    if (count === keptUntil) {
      kept = first;
      keptUntil *= 2;
    }
    emptyPages = first ? 0 : emptyPages + 1;
    if (next) {
      refuseEmptyPages(emptyPages);
      coming = ask(next);
      // The next page may fail before anybody waits for it.
      coming.catch(() => {});
    }
    // An empty page counts, too: whoever deletes hears that the listing goes on.
    for (let start = 0; start === 0 || start < entries.length; start += MAX_KEYS_PER_DELETE)
      yield entries.slice(start, start + MAX_KEYS_PER_DELETE);
    if (!next) return;
    place = next;
    before = ids;
  }
}
