import type { CopyRequest, ListedObject } from '@corvane/bridge/objects/browsing.ts';
import type { InfiniteData, Query, QueryClient } from '@tanstack/react-query';
import type { ObjectListingPage } from '../listing/listObjectsPage.ts';

/** What the cache holds of a folder: one page of the paged list, or all loaded pages of the growing one. */
type CachedListing = ObjectListingPage | InfiniteData<ObjectListingPage>;

/** Answers the same array when there is nothing to change in it. */
type Edit = (objects: ListedObject[]) => ListedObject[];

/** What an object itself tells, which may be newer than its listing. */
interface ListingPatch {
  size: number;
  /** ISO text. */
  lastModified?: string | undefined;
}

/** Corrects an object in every cached listing of its bucket. They stay as fresh or stale as they were. */
export function patchCachedObjectListings(
  queryClient: QueryClient,
  bucketName: string,
  key: string,
  patch: ListingPatch,
): void {
  editCached(queryClient, bucketName, (objects) => {
    const at = objects.findIndex((object) => object.key === key && !object.isFolder);
    const object = objects[at];
    const patched = object && patchObject(object, patch);
    return patched === object ? objects : objects.with(at, patched!);
  });
}

/** Takes what has been deleted out of the bucket's cached listings. */
export function showRemoved(
  queryClient: QueryClient,
  bucketName: string,
  isGone: (key: string) => boolean,
): Promise<void> {
  return showChange(queryClient, bucketName, (objects) =>
    objects.some(({ key }) => isGone(key)) ? objects.filter(({ key }) => !isGone(key)) : objects,
  );
}

/** Gives an object its new key in the bucket's cached listings. When the old one may be there still, all are read again. */
export function showRenamed(
  queryClient: QueryClient,
  { bucketName, sourceKey, destinationKey }: CopyRequest,
  isOldKeyGone: boolean,
): Promise<void> {
  const rename: Edit = (objects) =>
    objects.some(({ key }) => key === sourceKey)
      ? objects.map((object) => (object.key === sourceKey ? { ...object, key: destinationKey } : object))
      : objects;
  return showChange(queryClient, bucketName, rename, isOldKeyGone);
}

/** Marks the bucket's cached listings and version lists stale, and reads what is on the screen again. */
export function refreshListings(
  queryClient: QueryClient,
  bucketName: string,
  predicate: (listing: Query) => boolean = () => true,
): void {
  void queryClient.invalidateQueries({ queryKey: ['bucketObjects', bucketName], predicate });
  void queryClient.invalidateQueries({ queryKey: ['objectVersions', bucketName] });
}

/** A list of many pages is not read again for a change that it shows already: they would come one after the other. */
async function showChange(
  queryClient: QueryClient,
  bucketName: string,
  edit: Edit,
  isAllKnown = true,
): Promise<void> {
  // What is being read now may still be as it was before.
  await queryClient.cancelQueries({ queryKey: ['bucketObjects', bucketName] });
  editCached(queryClient, bucketName, edit);
  refreshListings(queryClient, bucketName, ({ state }) => {
    const pages = pagesOf(state.data as CachedListing | undefined);
    return !isAllKnown || pages.length < 2 || pages.every(({ objects }) => objects.length === 0);
  });
}

function editCached(queryClient: QueryClient, bucketName: string, edit: Edit): void {
  const editPage = (page: ObjectListingPage) => {
    const objects = edit(page.objects);
    return objects === page.objects ? page : { ...page, objects };
  };
  const queries = queryClient.getQueryCache().findAll({ queryKey: ['bucketObjects', bucketName] });
  for (const query of queries as Query<CachedListing>[]) {
    const { data } = query.state;
    const pages = pagesOf(data);
    const edited = pages.map(editPage);
    if (edited.every((page, index) => page === pages[index])) continue;
    query.setState({ data: data && 'pages' in data ? { ...data, pages: edited } : edited[0] });
  }
}

function pagesOf(data: CachedListing | undefined): ObjectListingPage[] {
  if (!data) return [];
  return 'pages' in data ? data.pages : [data];
}

function patchObject(object: ListedObject, { size, lastModified }: ListingPatch): ListedObject {
  const time = Date.parse(lastModified ?? '');
  // The object itself tells whole seconds only.
  const isNewer = !Number.isNaN(time) && secondOf(time) !== secondOf(object.lastModified);
  if (!isNewer) return size === object.size ? object : { ...object, size };
  return { ...object, size, lastModified: typeof object.lastModified === 'number' ? time : new Date(time) };
}

function secondOf(time: ListedObject['lastModified']): number | undefined {
  return time == null ? undefined : Math.floor(Number(time) / 1_000);
}
