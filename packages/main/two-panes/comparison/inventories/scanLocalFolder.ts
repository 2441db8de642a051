import { join } from 'node:path';
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { inLanes } from '../../../async/inLanes.ts';
import { isOwnFile, syncPartPrefix } from '../../../disk/ownFiles.ts';
import { fileStatus } from '../../local-folders/fileStatus.ts';
import { readFolder } from '../../local-folders/readFolder.ts';
import { normalizeSyncRelativePath } from '../../relativePath.ts';

interface LocalInventory {
  items: SyncItem[];
  /** What syncs are receiving, or have left when they were killed, by their real names. */
  parts: string[];
  /** There are more files than were looked at. */
  truncated: boolean;
  /** The links in the folder, by their normalised paths. They are not followed. */
  links: ReadonlySet<string>;
}

/**
 * Lists up to so many files below a folder, which is named by its real path. What cannot be read fails, as it would count as
 * missing, and a mirror would delete it on the other side.
 */
export async function scanLocalFolder(root: string, limit: number): Promise<LocalInventory> {
  const items: SyncItem[] = [];
  const parts: string[] = [];
  const links = new Set<string>();
  let truncated = false;
  /** Below the root, each with "/" at its end. */
  const folders = [''];
  while (folders.length > 0 && !truncated) {
    const below = folders.pop()!;
    const files: string[] = [];
    for (const entry of await readFolder(join(root, below))) {
      const name = below + entry.name;
      // The sign stands for bytes that are no text, and no path with it leads to such a file.
      if (entry.name.includes('\uFFFD') && !(await fileStatus(join(root, name)).catch(() => undefined)))
        throw new Error(`The name of “${name}” is not written in UTF-8. Rename it, and compare again.`);
      if (entry.isSymbolicLink()) links.add(normalizeSyncRelativePath(name));
      else if (entry.isDirectory()) folders.push(`${name}/`);
      else if (entry.isFile() && entry.name.startsWith(syncPartPrefix)) parts.push(name);
      else if (entry.isFile() && !isOwnFile(name)) files.push(name);
    }
    const room = limit - items.length;
    truncated = files.length > room;
    await inLanes(16, files.slice(0, room), async (realName) => {
      const { size, mtime } = await fileStatus(join(root, realName));
      const relativePath = normalizeSyncRelativePath(realName);
      items.push({ relativePath, realName, size, modifiedAt: mtime.toISOString() });
    });
  }
  return { items, parts, truncated, links };
}
