import type { VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { answerOf } from '../../answers/answerOf.ts';
import { expectConnection, useConnectionKey } from '../../connections/index.ts';

/** How many versions and delete markers are asked for at once. */
const VERSION_PAGE_SIZE = 100;

/** Where the next page begins. */
interface Place {
  keyMarker: string;
  versionIdMarker: string | undefined;
}

interface HistoryPage extends Pick<VersionPage, 'versions' | 'deleteMarkers'> {
  /** Where the next page begins; nowhere behind the last entry of the object. */
  next: Place | undefined;
}

/**
 * The versions and delete markers of one object, page by page. After a change, all pages that were loaded are read again
 * while the earlier answer shows; it `isStale` until then.
 */
export function useObjectHistory(object: ObjectAddress) {
  const { region, connection } = useConnectionKey();
  return useInfiniteQuery({
    queryKey: ['objectVersions', object.bucketName, 'history', object.key, region, connection],
    async queryFn({ pageParam }) {
      await expectConnection(connection);
      const page = await readPage(object, pageParam);
      await expectConnection(connection);
      return page;
    },
    initialPageParam: undefined as Place | undefined,
    getNextPageParam: ({ next }) => next,
    select: joinPages,
    staleTime: Number.POSITIVE_INFINITY,
    refetchOnWindowFocus: 'always',
    // Whoever opens the history again sees the first page, as it is then.
    gcTime: 0,
    retry: false,
  });
}

/** Reads on where a server answers with pages that have nothing of the object yet. */
async function readPage(object: ObjectAddress, place: Place | undefined): Promise<HistoryPage> {
  const { bucketName, key } = object;
  const page = await answerOf(
    api.listObjectVersions({ bucketName, prefix: key, ...place, maxKeys: VERSION_PAGE_SIZE }),
    'Failed to list versions.',
  );
  const ofObject = (entry: { key?: string | undefined }) => entry.key === key;
  const versions = page.versions.filter(ofObject);
  const deleteMarkers = page.deleteMarkers.filter(ofObject);
  const next = placeAfter(page, key);
  if (!next || versions.length + deleteMarkers.length > 0) return { versions, deleteMarkers, next };
  if (next.keyMarker === place?.keyMarker && next.versionIdMarker === place.versionIdMarker)
    throw new Error('The server sends the same page of versions again and again.');
  return readPage(object, next);
}

/** Keys are listed in their order, so all that merely begin with this one come after it. */
function placeAfter(page: VersionPage, key: string): Place | undefined {
  const { isTruncated, nextKeyMarker: keyMarker, nextVersionIdMarker: versionIdMarker } = page;
  return isTruncated && keyMarker && keyMarker <= key ? { keyMarker, versionIdMarker } : undefined;
}

function joinPages({ pages }: InfiniteData<HistoryPage>): VersionPage {
  const next = pages.at(-1)?.next;
  return {
    versions: pages.flatMap(({ versions }) => versions),
    deleteMarkers: pages.flatMap(({ deleteMarkers }) => deleteMarkers),
    isTruncated: !!next,
    nextKeyMarker: next?.keyMarker,
  };
}
