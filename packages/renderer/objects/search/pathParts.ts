export interface PathPart {
  /** Empty for the bucket itself. */
  prefix: string;
  name: string;
}

/**
 * The bucket and the folders that lead to a prefix, each with its own prefix. Between "//" lies a folder without a
 * name: it is called "/", which no other can be.
 */
export function pathParts(bucketName: string, prefix: string): PathPart[] {
  const folders = Array.from(prefix.matchAll(/[^/]*\//g), ({ 0: folder, index }) => ({
    prefix: prefix.slice(0, index + folder.length),
    name: folder.slice(0, -1) || '/',
  }));
  return [{ prefix: '', name: bucketName || 'Root' }, ...folders];
}

/** The last part may be cut, but not to less than so many pixels. */
const readableWidth = 200;

/**
 * Finds the parts of a path, from `start` up to `end`, that must fold into a menu for the others to fit. The last one
 * always stays, then the bucket, then as many as have room before the last.
 */
export function foldPath(widths: number[], room: number, menuWidth: number): { start: number; end: number } {
  const last = widths.length - 1;
  if (widths.reduce((sum, width) => sum + width, 0) <= room) return { start: last, end: last };
  let left = room - menuWidth - Math.min(widths[last]!, readableWidth);
  const fits = (part: number) => {
    left -= widths[part]!;
    return left >= 0;
  };
  const start = last > 0 && fits(0) ? 1 : 0;
  let end = last;
  while (end > start && fits(end - 1)) end--;
  return { start, end };
}
