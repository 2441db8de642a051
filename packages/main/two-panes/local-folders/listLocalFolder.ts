/*
 * Lists one folder for the window, after ChosenFolders has resolved the path and allowed it. Names
 * come from a single read of the folder, while sizes and times are looked up for each entry in
 * lanes.
 */
import { dirname, join } from 'node:path';
import type { LocalEntry, LocalFolder } from '@corvane/bridge/two-panes/localFolders.ts';
import { inLanes } from '../../async/inLanes.ts';
import { requireInput } from '../../requests/inputs.ts';
import type { ChosenFolders } from './chosenFolders.ts';
import { fileStatus } from './fileStatus.ts';
import { readFolder } from './readFolder.ts';

/** What a folder holds: its folders first, and no links. */
export async function listLocalFolder(chosen: ChosenFolders, path: unknown): Promise<LocalFolder> {
  // Everything below uses this real path and not the one asked for, which may lead through links.
  const folderPath = await chosen.resolve(path, 'read');
  requireInput((await fileStatus(folderPath)).isDirectory(), 'Choose a real local directory');
  const entries = (await readFolder(folderPath)).filter((entry) => !entry.isSymbolicLink());
  const sorted = [
    ...entries.filter((entry) => entry.isDirectory()),
    ...entries.filter((entry) => !entry.isDirectory()),
  ];
  const objects: LocalEntry[] = [];
  await inLanes(16, sorted.entries(), async ([index, entry]) => {
    const { name } = entry;
    const key = join(folderPath, name);
    // One file that has just gone, or whose name is no text in UTF-8, must not hide all others.
    const status = await fileStatus(key).catch(() => undefined);
    // Lanes finish in any order, so each entry is written to its own index to keep the folders
    // first.
    objects[index] = {
      key,
      name,
      size: status?.isFile() ? status.size : 0,
      lastModified: status?.mtime.toISOString() ?? '',
      isFolder: entry.isDirectory(),
    };
  });
  const parentPath = dirname(folderPath);
  // At the top of a disk dirname returns the same path. A parent that the window may not name is
  // left out, as resolve would refuse it.
  const hasParent = parentPath !== folderPath && chosen.mayName(parentPath, 'read');
  return { folderPath, parentPath: hasParent ? parentPath : undefined, objects };
}
