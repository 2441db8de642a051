import { opendir, realpath } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { inPortions } from '../async/inPortions.ts';
import { messageOf } from '../errors/messageOf.ts';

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

  /** `below` leads from the start to this folder; it is empty or ends in "/". */
  const walk = async (path: string, below: string, depth: number): Promise<void> => {
    if (depth > MAX_RECURSION_DEPTH) {
      leaveOut(path, `It lies more than ${MAX_RECURSION_DEPTH} folders deep.`);
      return;
    }
    const names: string[] = [];
    const folders: string[] = [];
    try {
      // A large folder as a whole would hold up this process.
      for await (const entry of await opendir(path, { bufferSize: 1000 })) {
        if (entry.isDirectory()) folders.push(entry.name);
        else if (entry.isFile()) names.push(entry.name);
        else if (entry.isSymbolicLink()) {
          console.warn(`[listFilesRecursively] Skipped the link ${join(path, entry.name)}`);
        }
      }
    } catch (error) {
      leaveOut(path, messageOf(error));
      return;
    }
    const inside = join(path, sep);
    await inPortions(names.sort(), (name) => {
      files.push({ filePath: inside + name, relativePath: below + name });
    });
    for (const name of folders.sort()) await walk(join(path, name), `${below}${name}/`, depth + 1);
  };
  await walk(start, '', 0);
  return { files, unread };
}
