import type { Dirent } from 'node:fs';
import { readdir, realpath } from 'node:fs/promises';
import { join, relative, sep } from 'node:path';
import { messageOf } from '../../messageOf.ts';

/** The folder that the walk starts in is at depth 0. */
const MAX_RECURSION_DEPTH = 20;

interface LocalFile {
  filePath: string;
  /** Below the folder that the walk started in, with "/" on every system. */
  relativePath: string;
}

/** A folder of which nobody knows what is in it. */
interface UnreadFolder {
  path: string;
  reason: string;
}

/** Lists the files below a folder, and the folders that could not be read. Links inside it are not followed. */
export async function listFilesRecursively(
  folder: string,
): Promise<{ files: LocalFile[]; unread: UnreadFolder[] }> {
  const files: LocalFile[] = [];
  const unread: UnreadFolder[] = [];
  const leaveOut = (path: string, reason: string) => {
    console.warn(`[listFilesRecursively] Not read: ${path} (${reason})`);
    unread.push({ path, reason });
  };
  // The folder itself may be a link, or lie behind one.
  const start = await realpath(folder).catch(() => folder);

  const walk = async (path: string, depth: number): Promise<void> => {
    if (depth > MAX_RECURSION_DEPTH) {
      leaveOut(path, `It lies more than ${MAX_RECURSION_DEPTH} folders deep.`);
      return;
    }
    let entries: Dirent[];
    try {
      entries = await readdir(path, { withFileTypes: true });
    } catch (error) {
      leaveOut(path, messageOf(error));
      return;
    }
    for (const entry of entries) {
      const filePath = join(path, entry.name);
      if (entry.isDirectory()) await walk(filePath, depth + 1);
      else if (entry.isFile()) {
        files.push({ filePath, relativePath: relative(start, filePath).replaceAll(sep, '/') });
      } else if (entry.isSymbolicLink()) console.warn(`[listFilesRecursively] Skipped the link ${filePath}`);
    }
  };
  await walk(start, 0);
  return { files, unread };
}
