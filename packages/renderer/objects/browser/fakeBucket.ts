/*
 * Stands in for S3's listing in tests: keys below the prefix are grouped into objects and folders,
 * then cut into pages. Each request is recorded in `asked` before it is answered.
 */
import type { ListedObject, ListObjectsRequest, ObjectListing } from '@corvane/bridge/objects/browsing.ts';

/** Lists these keys as S3 does, page by page; tells of each request. */
export function listingOf(keys: () => Iterable<string>, asked: ListObjectsRequest[] = []) {
  return async (request: ListObjectsRequest): Promise<ObjectListing> => {
    asked.push(request);
    const { prefix = '', continuationToken = '0', maxKeys = 1_000 } = request;
    const children = new Set<string>();
    // The keys are read anew on each request, so a test can change them between two listings.
    for (const key of keys()) {
      if (!key.startsWith(prefix) || key === prefix) continue;
      // With prefix "2026/", the key "2026/jan/a.jpg" has its next slash at 8 and becomes the
      // folder "2026/jan/"; the set keeps it once.
      const slash = key.indexOf('/', prefix.length);
      children.add(slash < 0 ? key : key.slice(0, slash + 1));
    }
    // The token is simply the offset of the next page. With 5 children and `maxKeys` 2, the pages
    // start at 0, 2 and 4, and the last is not truncated, as 6 is not below 5.
    const start = Number(continuationToken);
    const page = [...children].slice(start, start + maxKeys);
    const isTruncated = start + maxKeys < children.size;
    return {
      success: true,
      objects: page.map(describe).sort((one, other) => Number(other.isFolder) - Number(one.isFolder)),
      isTruncated,
      ...(isTruncated && { nextContinuationToken: `${start + maxKeys}` }),
    };
  };
}

function describe(key: string): ListedObject {
  if (key.endsWith('/')) return { key, isFolder: true, size: 0 };
  return {
    key,
    isFolder: false,
    size: key.length,
    lastModified: new Date(2026, 6, 1),
    storageClass: 'STANDARD',
  };
}
