import { formatCount } from '../../text/formatNumbers.ts';

interface LoadedCount {
  loadedCount: number;
  shownCount: number;
  filterActive: boolean;
  hasMore: boolean;
}

/** How many objects are loaded, how many of them the filter lets through, and whether that is all. */
export function loadedCountText({ loadedCount, shownCount, filterActive, hasMore }: LoadedCount): string {
  const noun = loadedCount === 1 ? 'object' : 'objects';
  const loaded = formatCount(loadedCount);
  const count = filterActive
    ? `${formatCount(shownCount)} of ${loaded} loaded ${noun} match the filter`
    : `${loaded} ${noun} loaded`;
  return `${count} · ${hasMore ? 'more available' : 'end of folder'}`;
}
