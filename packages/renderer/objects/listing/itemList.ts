import type { ListedObject } from '@corvane/bridge/objects/browsing.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { type ObjectSort, sortObjects } from './sortObjects.ts';

/** What the pages of a folder hold. */
interface PageItems {
  /** Page by page; a key that comes again is left out. */
  items: readonly (readonly ObjectListItem[])[];
  keys: ReadonlySet<string>;
}

/** Makes list items of a folder's pages. Asked again with more pages, it works on those only. */
export function createPageReader(): (
  pages: readonly { objects: readonly ListedObject[] }[],
  prefix: string,
) => PageItems {
  let read: readonly (readonly ListedObject[])[] = [];
  let folder = '';
  let keys = new Set<string>();
  let result: PageItems = { items: [], keys };

  return (pages, prefix) => {
    const lists = pages.map(({ objects }) => objects);
    if (prefix !== folder || !continues(lists, read)) {
      keys = new Set();
      read = [];
      result = { items: [], keys };
    }
    if (lists.length > read.length) {
      const added = lists.slice(read.length).map((objects) => newItems(objects, prefix, keys));
      result = { items: [...result.items, ...added], keys };
    }
    read = lists;
    folder = prefix;
    return result;
  };
}

function newItems(objects: readonly ListedObject[], prefix: string, keys: Set<string>): ObjectListItem[] {
  const items: ObjectListItem[] = [];
  for (const { key, isFolder, size, lastModified, storageClass } of objects) {
    // The folder's own marker is no part of what is in it.
    if (key === prefix || keys.has(key)) continue;
    keys.add(key);
    items.push({
      key,
      displayName: key.startsWith(prefix) ? key.slice(prefix.length) : key,
      isFolder,
      size: isFolder ? undefined : size,
      lastModified: typeof lastModified === 'number' ? new Date(lastModified) : (lastModified ?? undefined),
      storageClass: storageClass ?? undefined,
    });
  }
  return items;
}

type Predicate = (item: ObjectListItem) => boolean;

/** Filters and sorts the items of pages. Asked again with more pages, it adds the new ones to what it had. */
export function createListView(): (
  pages: PageItems['items'],
  predicate: Predicate | undefined,
  sort: ObjectSort | undefined,
) => readonly ObjectListItem[] {
  let seen: PageItems['items'] = [];
  let wanted: { predicate: Predicate | undefined; sort: ObjectSort | undefined } | undefined;
  let list: readonly ObjectListItem[] = [];

  return (pages, predicate, sort) => {
    const isSame = wanted?.predicate === predicate && wanted?.sort === sort && continues(pages, seen);
    const added = (isSame ? pages.slice(seen.length) : pages).flat();
    const passed = predicate ? added.filter(predicate) : added;
    if (!isSame) list = sortObjects(passed, sort);
    // Most of the list is in order already, which sorting makes use of.
    else if (passed.length > 0) list = sortObjects([...list, ...passed], sort);
    seen = pages;
    wanted = { predicate, sort };
    return list;
  };
}

/** Whether the list begins with all of the other one. */
function continues(list: readonly unknown[], start: readonly unknown[]): boolean {
  return list.length >= start.length && start.every((entry, index) => entry === list[index]);
}
