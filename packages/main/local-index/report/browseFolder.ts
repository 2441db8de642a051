import type { ListedObject } from '@corvane/bridge/objects/browsing.ts';
import type { Sql } from '../../sqlite/sql.ts';
import type { ReportFile } from './reportFile.ts';

export interface FolderPage {
  prefix: string;
  limit: number;
  offset: number;
}

interface CurrentRow {
  key: string;
  size: number | null;
  last_modified: number | null;
  storage_class: string | null;
}

interface Child {
  key: string;
  isFolder: boolean;
}

/** Follows every key that begins with a prefix. */
export const behind = (prefix: string) => `${prefix}\u{10ffff}`;

/** One page of a folder, its files and folders in the order of their keys. One behind the end counts no children. */
export function browseFolder(
  { sql }: ReportFile,
  { prefix, limit, offset }: FolderPage,
): { totalChildren: number; objects: ListedObject[] } {
  const objects: ListedObject[] = [];
  for (const { key, isFolder } of childrenFrom(sql, prefix, offset)) {
    objects.push(isFolder ? { key, isFolder, size: 0 } : describe(sql, key));
    if (objects.length === limit) break;
  }
  return { totalChildren: objects.length && countChildren(sql, prefix), objects };
}

function describe(sql: Sql, wanted: string): ListedObject {
  const row = sql.get<CurrentRow>`
    SELECT key, size, last_modified, storage_class FROM objects
    WHERE is_latest = 1 AND is_delete_marker = 0 AND key = ${wanted}`!;
  const { key, size, last_modified: lastModified, storage_class: storageClass } = row;
  return { key, isFolder: false, size: size ?? 0, lastModified, storageClass };
}

function countChildren(sql: Sql, prefix: string): number {
  const last = sql.get<{ position: number }>`
    SELECT position FROM signposts WHERE folder = ${prefix} ORDER BY position DESC LIMIT 1`;
  let count = last?.position ?? 0;
  for (const _ of childrenFrom(sql, prefix, count)) count += 1;
  return count;
}

/** Goes from child to child, over all that is in the folders between them. */
function* childrenFrom(sql: Sql, prefix: string, offset: number): Iterable<Child> {
  const near = sql.get<{ position: number; key: string }>`
    SELECT position, key FROM signposts WHERE folder = ${prefix} AND position <= ${offset}
    ORDER BY position DESC LIMIT 1`;
  let skipped = near?.position ?? 0;
  let from: string | undefined = near?.key ?? prefix;
  while (from !== undefined) {
    const keys: Iterable<{ key: string }> = sql.each<{ key: string }>`
      SELECT key FROM objects
      WHERE is_latest = 1 AND is_delete_marker = 0 AND key >= ${from} AND key < ${behind(prefix)} ORDER BY key`;
    from = undefined;
    for (const { key } of keys) {
      if (key === prefix) continue;
      const slash = key.indexOf('/', prefix.length);
      const isFolder = slash >= 0;
      // "0" follows "/": there the next child begins.
      if (isFolder) from = `${key.slice(0, slash)}0`;
      if (skipped < offset) skipped += 1;
      else yield { key: isFolder ? key.slice(0, slash + 1) : key, isFolder };
      if (isFolder) break;
    }
  }
}
