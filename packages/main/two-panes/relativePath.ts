import { resolve } from 'node:path';
import { isInside } from '../disk/isInside.ts';

/** The one form by which paths of both sides are compared: a Mac writes accents in another way, Windows separators. */
export function normalizeSyncRelativePath(path: string): string {
  const normalized = path.replaceAll('\\', '/').normalize('NFC').replace(/^\/+/, '');
  const isSafe =
    !normalized.includes('\0') &&
    normalized.split('/').every((segment) => !['', '.', '..'].includes(segment));
  if (!isSafe) throw new Error(`Unsafe or empty relative path: "${path}"`);
  return normalized;
}

/** Where a file is, or is to be, below the chosen folder. Links on the way are not looked at. */
export function resolveSyncLocalPath(root: string, relativePath: string): string {
  const folder = resolve(root);
  const path = resolve(folder, ...relativePath.split('/'));
  if (!isInside(folder, path)) throw new Error('Path escapes the selected local folder');
  return path;
}

/** All folders on the way to a normalised path, the outermost first: "a" and "a/b" for "a/b/c". */
export function foldersOf(path: string): string[] {
  const folders: string[] = [];
  for (let end = path.indexOf('/'); end >= 0; end = path.indexOf('/', end + 1))
    folders.push(path.slice(0, end));
  return folders;
}
