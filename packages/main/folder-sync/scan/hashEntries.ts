import type { HashCacheEntry } from '../store/hashCaches.ts';

interface FileState {
  size: number;
  mtimeMs: number;
}

/** In milliseconds, as some rows have no fractions. Files that were written within a second may take each other's places. */
const timeTolerance = 1;
/** What is taken from the time of a file that may change again without looking changed: no file has such a time. */
const doubt = 1e15;

/** What is kept of a file that was read, once it is in step with the object of this ETag. */
export function hashEntryOf(
  { size, mtimeMs, md5, isFresh }: FileState & { md5: string; isFresh?: boolean | undefined },
  eTag: string | undefined,
): HashCacheEntry {
  return { size, mtimeMs: isFresh ? mtimeMs - doubt : mtimeMs, md5, eTag };
}

/** Whether a file need not be read, as it looks as it did. */
export function looksUnchanged(file: FileState, { size, mtimeMs }: HashCacheEntry): boolean {
  return file.size === size && Math.abs(file.mtimeMs - mtimeMs) < timeTolerance;
}

/** The same for a look that reads no file: it leaves out those that were too fresh to be sure. */
export function seemsUnchanged(file: FileState, cached: HashCacheEntry): boolean {
  return looksUnchanged(file, { ...cached, mtimeMs: timeOf(cached) });
}

/** When a file was written that was in step with its object. */
export function timeOf({ mtimeMs }: HashCacheEntry): number {
  return mtimeMs < -doubt / 2 ? mtimeMs + doubt : mtimeMs;
}
