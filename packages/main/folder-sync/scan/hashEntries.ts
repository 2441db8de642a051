import type { AnnouncedUpload } from '../store/announcedUploads.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';

type FileState = Pick<HashCacheEntry, 'size' | 'mtimeMs' | 'ctimeMs'>;

/** In milliseconds, as some rows have no fractions. */
const timeTolerance = 1;
/** In milliseconds: a file gets its name, and with it a new change time, at most so long after it was written. */
const longestSave = 2000;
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

/** Whether a file seems unchanged to a look that reads none: files that were too fresh to be sure are left out. */
export function seemsUnchanged(file: FileState, cached: HashCacheEntry): boolean {
  return looksUnchanged(file, { ...cached, mtimeMs: timeOf(cached) });
}

/** When a file was written that was in step with its object. */
export function timeOf({ mtimeMs }: Pick<HashCacheEntry, 'mtimeMs'>): number {
  return mtimeMs < -doubt / 2 ? mtimeMs + doubt : mtimeMs;
}

/**
 * Whether a file with other content is older than the one that was known: a backup was put back, or an older file has taken its
 * name. Nobody has agreed to lose the newer content, of which the bucket may have the only copy.
 */
export function isOlder(file: FileState, known: AnnouncedUpload, now = Date.now()): boolean {
  const knownTime = timeOf(known);
  // Archives and some drives keep whole seconds only.
  const comparable = file.mtimeMs % 1000 === 0 ? knownTime - (knownTime % 1000) : knownTime;
  if (file.mtimeMs > comparable - timeTolerance) return false;
  // The known time may be that of a clock which was ahead: then a file that is written to now only seems older.
  const { ctimeMs: knownSince = knownTime } = known;
  const isWritten = Math.abs((file.ctimeMs ?? file.mtimeMs) - file.mtimeMs) < longestSave;
  return !(isWritten && (file.mtimeMs >= knownSince || knownSince > now));
}
