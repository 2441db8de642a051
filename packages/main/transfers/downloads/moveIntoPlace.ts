import { lstat, rename } from 'node:fs/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { hasCode } from '../../errors/awsErrors.ts';
import { DestinationChangedError, DestinationInUseError } from './errors.ts';

const folderMark = 'folder';

/** Tells a file from what is written in its place, and from none. */
export async function fileMark(path: string): Promise<string> {
  try {
    const found = await lstat(path);
    return found.isDirectory() ? folderMark : `${found.ino} ${found.size} ${found.mtimeMs}`;
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return '';
    throw error;
  }
}

/** Puts the finished file in the place of an old one, in one step. Fails when that is not the one with the mark. */
export async function moveIntoPlace(partialPath: string, finalPath: string, mark: string): Promise<void> {
  const found = await fileMark(finalPath);
  // No file ever replaces a folder: the system says why.
  if (found !== mark && found !== folderMark) throw new DestinationChangedError(finalPath, partialPath);
  try {
    await renamePatiently(partialPath, finalPath);
  } catch (error) {
    throw new DestinationInUseError(finalPath, partialPath, error);
  }
}

/**
 * On Windows a virus scanner or an indexer may hold either file for a moment, so a refusal is not final there. The
 * program goes on meanwhile.
 */
export async function renamePatiently(from: string, to: string): Promise<void> {
  for (const end = performance.now() + 2000; ; ) {
    try {
      await rename(from, to);
      return;
    } catch (error) {
      if (process.platform !== 'win32' || performance.now() > end) throw error;
      await sleep(50);
    }
  }
}
