/*
 * Turns the loaded pages into rows in two memoized steps: pages and prefix become items and their
 * keys, and the items become a full view and a shown one.
 */
import { useMemo, useState } from 'react';
import type { FilterPredicate } from '../filter/compareField.ts';
import { createListView, createPageReader } from '../listing/itemList.ts';
import type { ObjectListingPage } from '../listing/listObjectsPage.ts';
import type { ObjectSort } from '../listing/sortObjects.ts';

/** What the pages hold: all of it, and what passes the filter in the order of the sort. */
export function useListItems(
  pages: readonly ObjectListingPage[],
  prefix: string,
  predicate: FilterPredicate | undefined,
  sort: ObjectSort | undefined,
) {
  // React calls the creator for the initial state, so this reader and both view functions stay the
  // same between renders, and the memos below can depend on them.
  const [readPages] = useState(createPageReader);
  const [viewAll] = useState(createListView);
  const [viewShown] = useState(createListView);
  const { items, keys } = useMemo(() => readPages(pages, prefix), [readPages, pages, prefix]);
  const loaded = useMemo(() => viewAll(items, undefined, undefined), [viewAll, items]);
  // With neither filter nor sort, shown is the same value as loaded.
  const shown = useMemo(
    () => (predicate || sort ? viewShown(items, predicate, sort) : loaded),
    [viewShown, items, predicate, sort, loaded],
  );
  return { loaded, shown, keys };
}
