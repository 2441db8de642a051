import { posix } from 'node:path';

/** A profile's prefix without slashes at its ends; empty for the whole bucket, null when it leads out of itself. */
export function canonicalizeS3Prefix(prefix: string | undefined): string | null {
  const trimmed = (prefix ?? '').replaceAll('\\', '/').replace(/^\/+/, '').replace(/\/+$/, '');
  if (!trimmed) {
    return '';
  }
  const normal = posix.normalize(trimmed);
  return normal === '.' || normal.split('/').includes('..') ? null : normal;
}
