import type { HashCacheEntry } from '../store/hashCaches.ts';

type FileState = Pick<HashCacheEntry, 'size' | 'mtimeMs' | 'ctimeMs'>;

/** In milliseconds, as some rows have no fractions. */
const timeTolerance = 1;
/** What is taken from the time of a file that may change again without looking changed: no file has such a time. */
const doubt = 1e15;

/** What is kept of a file that was read, once it is in step with the object of this ETag. */
export function hashEntryOf(
  { size, mtimeMs, md5, ctimeMs, isFresh }: FileState & { md5: string; isFresh?: boolean | undefined },
  eTag: string | undefined,
): HashCacheEntry {
  return { size, mtimeMs: isFresh ? mtimeMs - doubt : mtimeMs, md5, eTag, ctimeMs };
}

/** Whether a file need not be read, as it looks as it did. */
export function looksUnchanged(file: FileState, { size, mtimeMs, ctimeMs }: HashCacheEntry): boolean {
  const isTouched = Math.abs(file.mtimeMs - mtimeMs) >= timeTolerance;
  // Encrypted containers are written to and keep their size and time, and photos of a series can have the same ones.
  return file.size === size && !isTouched && (ctimeMs === undefined || file.ctimeMs === ctimeMs);
}

/** The same for a look that reads no file: it leaves out those that were too fresh to be sure. */
export function seemsUnchanged(file: FileState, cached: HashCacheEntry): boolean {
  return looksUnchanged(file, { ...cached, mtimeMs: timeOf(cached) });
}

/** When a file was written that was in step with its object. */
export function timeOf({ mtimeMs }: HashCacheEntry): number {
  return mtimeMs < -doubt / 2 ? mtimeMs + doubt : mtimeMs;
}
