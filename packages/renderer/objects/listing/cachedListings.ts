import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import type { CopyRequest, ListedObject } from '@corvane/bridge/objects/browsing.ts';
import type { InfiniteData, Query, QueryClient, QueryKey } from '@tanstack/react-query';
import type { ObjectListingPage } from './listObjectsPage.ts';

/** What the cache holds of a folder: one page of the paged list, or all loaded pages of the growing one. */
type CachedListing = ObjectListingPage | InfiniteData<ObjectListingPage>;

/** Changes the pages of a folder's listing; the same ones stay where there is nothing to change in them. */
type Edit = (pages: ObjectListingPage[], prefix: string) => ObjectListingPage[];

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
  const correct = inEachPage((objects) => {
    const at = objects.findIndex((object) => object.key === key && !object.isFolder);
    const object = objects[at];
    const patched = object && patchObject(object, patch);
    return patched === object ? objects : objects.with(at, patched!);
  });
  editCached(queryClient, bucketName, correct);
}

/**
 * Corrects the cached listings whenever the metadata of an object is read, which may be newer: many pages need not be read
 * again then. The returned function ends that.
 */
export function followMetadata(queryClient: QueryClient): () => void {
  return queryClient.getQueryCache().subscribe((event) => {
    const [kind, bucketName, key] = event.query.queryKey as string[];
    if (kind !== 'objectMetadata' || event.type !== 'updated' || event.action.type !== 'success') return;
    const { contentLength: size, lastModified } = (event.query.state.data as { metadata: ObjectMetadata })
      .metadata;
    if (size !== undefined) patchCachedObjectListings(queryClient, bucketName!, key!, { size, lastModified });
  });
}

/** Takes what has been deleted out of the bucket's cached listings. When more may be gone, all are read again. */
export function showRemoved(
  queryClient: QueryClient,
  bucketName: string,
  isGone: (key: string) => boolean,
  isAllKnown = true,
): Promise<void> {
  const remove = inEachPage((objects) =>
    objects.some(({ key }) => isGone(key)) ? objects.filter(({ key }) => !isGone(key)) : objects,
  );
  return showChange(queryClient, bucketName, remove, isAllKnown);
}

/** Gives an object its new key in the bucket's cached listings. When the old one may be there still, all are read again. */
export function showNewKey(
  queryClient: QueryClient,
  { bucketName, sourceKey, destinationKey }: CopyRequest,
  isOldKeyGone: boolean,
): Promise<void> {
  const giveKey = inEachPage((objects) =>
    objects.some(({ key }) => key === sourceKey)
      ? objects.map((object) => (object.key === sourceKey ? { ...object, key: destinationKey } : object))
      : objects,
  );
  return showChange(queryClient, bucketName, giveKey, isOldKeyGone);
}

/** Puts a new folder where it belongs in the cached listings of the folder around it. */
export function showNewFolder(
  queryClient: QueryClient,
  bucketName: string,
  folderKey: string,
): Promise<void> {
  const parent = folderKey.slice(0, folderKey.lastIndexOf('/', folderKey.length - 2) + 1);
  return showChange(queryClient, bucketName, (pages, prefix) => {
    // A single page is read again.
    if (prefix !== parent || pages.length < 2) return pages;
    // Each page goes on where the one before it ends, and has its folders first.
    const page = pages.find(
      ({ objects, isTruncated }) => !isTruncated || objects.some(({ key }) => key >= folderKey),
    );
    if (!page || page.objects.some(({ key }) => key === folderKey)) return pages;
    const next = page.objects.findIndex(({ key, isFolder }) => !isFolder || key > folderKey);
    const folder = { key: folderKey, isFolder: true, size: 0 };
    const objects = page.objects.toSpliced(next < 0 ? page.objects.length : next, 0, folder);
    return pages.with(pages.indexOf(page), { ...page, objects });
  });
}

/** What the keys of a bucket's cached listings and version lists begin with. */
export function listingsOf(bucketName: string): [objects: QueryKey, versions: QueryKey] {
  return [
    ['bucketObjects', bucketName],
    ['objectVersions', bucketName],
  ];
}

/** Marks the bucket's cached listings and version lists stale, and reads what is on the screen again. */
export function refreshListings(
  queryClient: QueryClient,
  bucketName: string,
  predicate: (listing: Query) => boolean = () => true,
): void {
  const [objects, versions] = listingsOf(bucketName);
  void queryClient.invalidateQueries({ queryKey: objects, predicate });
  void queryClient.invalidateQueries({ queryKey: versions });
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
  const queries = queryClient.getQueryCache().findAll({ queryKey: ['bucketObjects', bucketName] });
  for (const query of queries as Query<CachedListing>[]) {
    const { data } = query.state;
    const pages = pagesOf(data);
    const edited = edit(pages, query.queryKey[2] as string);
    if (edited.every((page, index) => page === pages[index])) continue;
    query.setState({ data: data && 'pages' in data ? { ...data, pages: edited } : edited[0] });
  }
}

function inEachPage(edit: (objects: ListedObject[]) => ListedObject[]): Edit {
  return (pages) =>
    pages.map((page) => {
      const objects = edit(page.objects);
      return objects === page.objects ? page : { ...page, objects };
    });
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
