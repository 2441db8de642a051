import { connectionKey } from '../../connections/index.ts';
import { listObjectsPage, type ObjectListingPage, type ObjectsPageRequest } from './listObjectsPage.ts';

interface Running {
  region: string;
  page: Promise<ObjectListingPage>;
}

/** The requests on their way, by what they list. */
const running = new Map<string, Running>();

/**
 * Lists a page for this Region's place in the cache. Where a bucket lives can come out while it is listed, and the
 * Region changes under the request: its answer then counts for the new one too, and nothing is asked twice.
 */
export function listPageOnce(region: string, request: ObjectsPageRequest): Promise<ObjectListingPage> {
  const { bucketName, prefix, continuationToken, maxKeys } = request;
  const id = JSON.stringify([connectionKey(), bucketName, prefix, continuationToken, maxKeys]);
  const other = running.get(id);
  if (other && other.region !== region) return other.page;

  const page = listObjectsPage(request).finally(() => {
    if (running.get(id)?.page === page) running.delete(id);
  });
  running.set(id, { region, page });
  return page;
}
