import type { HashCacheEntry } from '../store/hashCaches.ts';

type FileState = Pick<HashCacheEntry, 'size' | 'mtimeMs' | 'ino' | 'ctimeMs'>;

/** In milliseconds, as some rows have no fractions. */
const timeTolerance = 1;
/** What is taken from the time of a file that may change again without looking changed: no file has such a time. */
const doubt = 1e15;

/** What is kept of a file that was read, once it is in step with the object of this ETag. */
export function hashEntryOf(
  { size, mtimeMs, md5, ino, ctimeMs, isFresh }: FileState & { md5: string; isFresh?: boolean | undefined },
  eTag: string | undefined,
): HashCacheEntry {
  return { size, mtimeMs: isFresh ? mtimeMs - doubt : mtimeMs, md5, eTag, ino, ctimeMs };
}

/** Whether a file need not be read, as it looks as it did. */
export function looksUnchanged(file: FileState, cached: HashCacheEntry): boolean {
  const { size, mtimeMs } = cached;
  return (
    file.size === size && Math.abs(file.mtimeMs - mtimeMs) < timeTolerance && !hasTakenPlace(file, cached)
  );
}

/**
 * Whether another file was moved there: photos of a series can have the same size and time. Either sign alone proves nothing, as
 * some drives number their files anew each time, and backups may touch all of them.
 */
function hasTakenPlace(file: FileState, { ino, ctimeMs }: HashCacheEntry): boolean {
  return ino !== undefined && file.ino !== ino && file.ctimeMs !== ctimeMs;
}

/** The same for a look that reads no file: it leaves out those that were too fresh to be sure. */
export function seemsUnchanged(file: FileState, cached: HashCacheEntry): boolean {
  return looksUnchanged(file, { ...cached, mtimeMs: timeOf(cached) });
}

/** When a file was written that was in step with its object. */
export function timeOf({ mtimeMs }: HashCacheEntry): number {
  return mtimeMs < -doubt / 2 ? mtimeMs + doubt : mtimeMs;
}
