/** What is known of a thumbnail for good: a small picture as a data URL, or why there is none. */
export type CachedThumbnail =
  | { readonly status: 'ready'; readonly src: string }
  | { readonly status: 'unavailable'; readonly reason: string };

/** The thumbnails of all buckets, for as long as the window lives; the oldest one first. */
export const thumbnailCache = new Map<string, CachedThumbnail>();

/** Of all data URLs together, in characters. */
let thumbnailCacheBytes = 0;

/** Keeps a thumbnail. What is older goes when there is too much. */
export function putThumbnail(id: string, entry: CachedThumbnail, maxBytes: number, maxEntries: number): void {
  if (sizeOf(entry) > maxBytes) return;
  drop(id);
  thumbnailCache.set(id, entry);
  thumbnailCacheBytes += sizeOf(entry);
  for (const oldest of thumbnailCache.keys()) {
    if (thumbnailCacheBytes <= maxBytes && thumbnailCache.size <= maxEntries) return;
    drop(oldest);
  }
}

function drop(id: string): void {
  const entry = thumbnailCache.get(id);
  if (!entry) return;
  thumbnailCache.delete(id);
  thumbnailCacheBytes -= sizeOf(entry);
}

function sizeOf(entry: CachedThumbnail): number {
  return entry.status === 'ready' ? entry.src.length : 0;
}
