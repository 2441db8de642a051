import type { ListedObject } from '@corvane/bridge/objects/browsing.ts';
import type { InfiniteData } from '@tanstack/react-query';
import type { ObjectListingPage } from './listObjectsPage.ts';

/** What the cache holds of a growing list. */
export type LoadedPages = InfiniteData<ObjectListingPage, string | null>;

/**
 * Keeps what a list that was read again has in common with the one before, so that nothing of it is drawn anew. When
 * only its beginning was read and nothing new stands there, the pages after it stay.
 */
export function keepUnchanged(before: unknown, now: unknown): unknown {
  return before === undefined ? now : merge(before as LoadedPages, now as LoadedPages);
}

function merge(before: LoadedPages, now: LoadedPages): LoadedPages {
  const pages = now.pages.map((page, index) => {
    const old = before.pages[index];
    return old && page !== old && isSameList(old.objects, page.objects)
      ? { ...page, objects: old.objects }
      : page;
  });
  const { length } = pages;
  const wasReadInPart =
    length < before.pages.length && pages.at(-1)?.isTruncated && now.pages[0] !== before.pages[0];
  if (!wasReadInPart || !isAllKnown(pages, before.pages)) return { ...now, pages };
  return {
    pages: [...pages, ...before.pages.slice(length)],
    pageParams: [...now.pageParams, ...before.pageParams.slice(length)],
  };
}

function isSameList(before: readonly ListedObject[], now: readonly ListedObject[]): boolean {
  return (
    before.length === now.length &&
    now.every((object, index) => {
      const old = before[index]!;
      return (
        object.key === old.key &&
        object.isFolder === old.isFolder &&
        object.size === old.size &&
        Number(object.lastModified ?? 0) === Number(old.lastModified ?? 0) &&
        object.storageClass === old.storageClass
      );
    })
  );
}

function isAllKnown(pages: readonly ObjectListingPage[], before: readonly ObjectListingPage[]): boolean {
  const known = new Set(before.flatMap(({ objects }) => objects.map(({ key }) => key)));
  return pages.every(({ objects }) => objects.every(({ key }) => known.has(key)));
}
