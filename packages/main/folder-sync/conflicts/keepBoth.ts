import { constants, lstatSync, type Stats } from 'node:fs';
import { copyFile, link, lstat, open, rm } from 'node:fs/promises';
import { dirname, join, posix } from 'node:path';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { flushFolder } from '@corvane/shell/storage/replaceFile.ts';
import { renamePatiently } from '../../disk/renamePatiently.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { removePart } from '../steps/receivedParts.ts';
import type { FolderAction } from './folderAction.ts';
import { receiveRemote, reviewSides } from './keepRemote.ts';

/** The resolution has failed, and the copy that it had made of the local file could not go again. */
export class CopyRemainsError extends Error {
  readonly keptLocalPath: string;

  constructor(cause: unknown, keptLocalPath: string) {
    super(`${messageOf(cause)}; a copy of the local version remains at ${keptLocalPath}`, { cause });
    this.keptLocalPath = keptLocalPath;
  }
}

/**
 * Gives the local file a second name, and lets the object take its first one. At no time is either version without a name. Answers
 * the new name, which the next run sends as a new file; nothing when both sides have come to be the same.
 */
export async function keepBoth(action: FolderAction, conflict: SyncConflict): Promise<string | undefined> {
  const { relPath, kind } = conflict;
  if (kind === 'remote-deleted')
    throw new Error('Keep Both is unavailable because the S3 object was deleted');
  const sides = await reviewSides(action, conflict, { isLocalKept: true });
  if (!sides) return undefined;
  const { path, found } = sides.local;
  if (!found)
    throw new Error('The local file no longer exists, so there is nothing to keep beside the S3 version');
  const keptLocalPath = keepBothRelativePath(relPath);
  const copy = join(dirname(path), posix.basename(keptLocalPath));
  await action.scope.root.assertSame();
  await nameTwice(action, path, copy);
  try {
    await receiveRemote(action, relPath, sides);
  } catch (error) {
    if (await removeCopy(copy, path, found.stats)) throw error;
    throw new CopyRemainsError(error, keptLocalPath);
  }
  return keptLocalPath;
}

export function keepBothRelativePath(relPath: string, now = new Date()): string {
  const { dir, name, ext } = posix.parse(relPath);
  return posix.join(dir, `${name}.local-${now.toISOString().replace(/[:.]/g, '-')}${ext}`);
}

/** Fails when the second name is taken. */
async function nameTwice(action: FolderAction, path: string, second: string): Promise<void> {
  try {
    await link(path, second);
  } catch (error) {
    if (hasCode(error, 'EEXIST', 'ENOENT', 'ENAMETOOLONG')) throw error;
    // Not every drive knows two names for one file.
    await copyWhole(path, second, action.newPart(dirname(path)));
  }
  await flushFolder(dirname(path));
}

async function copyWhole(path: string, copy: string, part: string): Promise<void> {
  try {
    await copyFile(path, part, constants.COPYFILE_FICLONE);
    const { atime, mtime } = await lstat(path);
    {
      await using file = await open(part, 'r+');
      await file.utimes(atime, mtime);
      await file.sync();
    }
    await renamePatiently(part, copy, () => {
      if (lstatSync(copy, { throwIfNoEntry: false })) throw new Error(`${copy} is there already`);
    });
  } catch (error) {
    await removePart(part);
    throw error;
  }
}

/**
 * Answers whether it could be removed. When the first file was replaced, deleted or edited meanwhile, the copy may be all that is
 * left of it.
 */
async function removeCopy(copy: string, path: string, { ino }: Stats): Promise<boolean> {
  try {
    const [first, second] = await Promise.all([lstat(path), lstat(copy)]);
    if (first.ino !== ino || first.size !== second.size || first.mtimeMs !== second.mtimeMs) return false;
    await rm(copy);
    return true;
  } catch {
    return false;
  }
}
