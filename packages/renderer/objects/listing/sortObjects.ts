import type { ObjectListItem } from '../../window/index.ts';

export type SortColumn = 'name' | 'size' | 'lastModified';

/** How the list is sorted; without one it keeps the listing's own order. */
export interface ObjectSort {
  key: SortColumn;
  direction: 'asc' | 'desc';
}

/** Compares names as people do: "photo 2" comes before "photo 10", and case and accents do not count. */
const objectNameCollator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

const firstDirection: Record<SortColumn, ObjectSort['direction']> = {
  name: 'asc',
  size: 'desc',
  lastModified: 'desc',
};

/** The sort after a click on a column's heading: its usual direction, then the other one, then none. */
export function nextSortState(current: ObjectSort | undefined, column: SortColumn): ObjectSort | undefined {
  const first = firstDirection[column];
  if (current?.key !== column) return { key: column, direction: first };
  return current.direction === first
    ? { key: column, direction: first === 'asc' ? 'desc' : 'asc' }
    : undefined;
}

/** The `aria-sort` of a column's heading. */
export function ariaSortFor(
  sort: ObjectSort | undefined,
  column: SortColumn,
): 'none' | 'ascending' | 'descending' {
  if (sort?.key !== column) return 'none';
  return sort.direction === 'asc' ? 'ascending' : 'descending';
}

/** The items in this order, folders first; what has no size or date comes last. Without a sort, the same list. */
export function sortObjects(
  items: readonly ObjectListItem[],
  sort: ObjectSort | undefined,
): readonly ObjectListItem[] {
  return sort ? items.toSorted(comparerOf(sort)) : items;
}

function comparerOf({ key, direction }: ObjectSort): (one: ObjectListItem, other: ObjectListItem) => number {
  const factor = direction === 'asc' ? 1 : -1;
  const byName = (one: ObjectListItem, other: ObjectListItem) =>
    objectNameCollator.compare(one.displayName, other.displayName);
  return (one, other) => {
    if (one.isFolder !== other.isFolder) return one.isFolder ? -1 : 1;
    if (key === 'name') return byName(one, other) * factor;
    const [a, b] = [sortedValue(one, key), sortedValue(other, key)];
    if (a === b) return byName(one, other);
    if (a === undefined || b === undefined) return a === undefined ? 1 : -1;
    return (a - b) * factor;
  };
}

function sortedValue(item: ObjectListItem, key: 'size' | 'lastModified'): number | undefined {
  if (key === 'size') return item.isFolder ? undefined : item.size;
  const time = item.lastModified?.getTime();
  return Number.isNaN(time) ? undefined : time;
}
