import { lstatSync, type Stats } from 'node:fs';
import { lstat } from 'node:fs/promises';
import { renamePatiently } from '../../disk/renamePatiently.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { DestinationChangedError, DestinationInUseError } from './errors.ts';

const folderMark = 'folder';

/** Tells a file from what is written in its place, and from none. */
export async function fileMark(path: string): Promise<string> {
  try {
    return markOf(await lstat(path));
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return markOf(undefined);
    throw error;
  }
}

function markOf(found: Stats | undefined): string {
  if (!found) return '';
  return found.isDirectory() ? folderMark : `${found.ino} ${found.size} ${found.mtimeMs}`;
}

/** Puts the finished file in the place of an old one, in one step. Fails when that is not the one with the mark. */
export async function moveIntoPlace(partialPath: string, finalPath: string, mark: string): Promise<void> {
  try {
    await renamePatiently(partialPath, finalPath, () => {
      const found = markOf(lstatSync(finalPath, { throwIfNoEntry: false }));
      // No file ever replaces a folder: the system says why.
      if (found !== mark && found !== folderMark) throw new DestinationChangedError(finalPath, partialPath);
    });
  } catch (error) {
    if (error instanceof DestinationChangedError) throw error;
    throw new DestinationInUseError(finalPath, partialPath, error);
  }
}
