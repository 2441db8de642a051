import { join } from 'node:path';
import { findAround, isIn } from '../../disk/findAround.ts';
import { FOLDER_MARKER_MD5, type HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { FolderWalk } from './folderWalk.ts';
import { looksUnchanged } from './hashEntries.ts';
import { LocalWalkError } from './localWalkError.ts';
import type { PathPatterns } from './pathPatterns.ts';
import type { FolderScan, MissingPath } from './scanFolder.ts';
import { unlinkedStatusOf } from './unlessGone.ts';

/** Finds out what in a folder is not as it is known. What is `doubtful` is to be read, also when it looks unchanged. */
export function compareWithKnown(
  root: string,
  walk: FolderWalk,
  known: Iterable<[string, HashCacheEntry]>,
  { patterns, doubtful }: { patterns: Pick<PathPatterns, 'isSynced'>; doubtful: ReadonlySet<string> },
): FolderScan {
  const { files, emptyFolders, truncated, collisions, misnamed, drives, newDrives, unmounted } = walk;
  const hidden: string[] = [];
  const unseen: MissingPath[] = [];
  const newEmptyFolders = new Set(emptyFolders);
  let cacheSize = 0;
  for (const [relPath, cached] of known) {
    const file = files.get(relPath);
    const isUnseen = !file && !emptyFolders.has(relPath);
    if (isIn(newDrives, relPath) || (isUnseen && !patterns.isSynced(relPath))) {
      hidden.push(relPath);
      continue;
    }
    cacheSize += 1;
    if (file) file.cached = cached;
    else if (isUnseen) unseen.push({ relPath, cached });
    else if (cached.md5 === FOLDER_MARKER_MD5) newEmptyFolders.delete(relPath);
  }
  const changed = [...files].flatMap(([relPath, { path, ...file }]) =>
    file.cached && looksUnchanged(file, file.cached) && !doubtful.has(relPath)
      ? []
      : [{ relPath, absolutePath: path, ...file }],
  );
  return {
    fileCount: files.size,
    cacheSize,
    truncated,
    changed: changed.sort(byPath),
    newEmptyFolders: [...newEmptyFolders].sort(),
    missing: truncated ? [] : missingOf(root, walk, unseen).sort(byPath),
    links: new Set(unseen.flatMap(({ relPath }) => findAround(walk.links, relPath) ?? [])),
    collisions,
    misnamed,
    drives,
    hidden,
    unmounted,
  };
}

/** Leaves out what may still be there. */
function missingOf(
  root: string,
  { files, emptyFolders, unread, links, misnamed }: FolderWalk,
  unseen: MissingPath[],
) {
  const unreadable = new Set(misnamed.map(inAscii));
  let names: Map<string, string> | undefined;
  return unseen.flatMap((path): MissingPath[] => {
    const { relPath, cached } = path;
    if ([unread, links].some((paths) => isIn(paths, relPath))) return [];
    if (isIn(unreadable, inAscii(relPath))) return [];
    if (!isThere(root, relPath)) return [path];
    // The file is back, or a link by now, or the drive takes it for another one whose name differs in case only.
    names ??= new Map([...files.keys(), ...emptyFolders].map((name) => [name.toLowerCase(), name]));
    const other = names.get(relPath.toLowerCase());
    if (other === undefined) return [];
    // Of two such files the drive can hold only one: the other was not deleted by the user.
    const otherMd5 = files.get(other)?.cached?.md5;
    return otherMd5 && otherMd5 !== cached.md5 ? [] : [path];
  });
}

/** A path without the letters that are lost when its name is written in another encoding than UTF-8. */
const inAscii = (path: string) => path.replace(/[^\0-\x7f]+/g, '\uFFFD');

/** A folder is not the file that had its name. */
function isThere(root: string, relPath: string): boolean {
  const path = join(root, relPath);
  try {
    const found = unlinkedStatusOf(path);
    return found !== undefined && found.isDirectory() === relPath.endsWith('/');
  } catch (error) {
    throw new LocalWalkError(path, error);
  }
}

function byPath(one: { relPath: string }, other: { relPath: string }): number {
  return one.relPath < other.relPath ? -1 : 1;
}
