import { lstatSync, type Stats } from 'node:fs';
import { mkdir, readdir, realpath, rmdir, unlink } from 'node:fs/promises';
import { dirname, join, relative, sep } from 'node:path';
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { inLanes } from '../../../async/inLanes.ts';
import { hasCode } from '../../../errors/awsErrors.ts';
import { fileStatus, timeTolerance } from '../../local-folders/fileStatus.ts';
import { resolveSyncLocalPath } from '../../relativePath.ts';

export interface FoundFile {
  path: string;
  stats: Stats;
}

/** Looks at a file right before it is read, replaced or deleted. Fails unless it is as it was reviewed. */
export async function assertLocalUnchanged(root: string, item: SyncItem): Promise<FoundFile> {
  const path = resolveSyncLocalPath(root, item.realName);
  await findFolderTowards(root, path);
  const stats = await fileStatus(path);
  requireReviewed(stats, item);
  return { path, stats };
}

/**
 * Looks once more at what was reviewed, a file or none, without giving anybody else in this program a turn: it is to be replaced or
 * deleted at once, before others write there.
 */
export function assertStillReviewed(path: string, item: SyncItem | undefined): void {
  if (item) requireReviewed(lstatSync(path), item);
  else if (lstatSync(path, { throwIfNoEntry: false })) throw new Error(appeared);
}

const appeared = 'Local target appeared after review';

function requireReviewed(stats: Stats, { relativePath, size, modifiedAt }: SyncItem): void {
  if (!stats.isFile() || stats.size !== size || !isOfTime(stats, modifiedAt))
    throw new Error(`Local file changed after review: ${relativePath}`);
}

/** Whether a file was last written then. Some disks keep only whole seconds, and tell the exact time only at first. */
function isOfTime({ mtime }: Stats, modifiedAt = ''): boolean {
  const later = mtime.getTime() - Date.parse(modifiedAt);
  return later === 0 || (mtime.getMilliseconds() === 0 && Math.abs(later) <= timeTolerance);
}

/**
 * Fails when anything is at a path where the review has found nothing. Folders are not part of a review: one without files,
 * as deletions leave it, makes way.
 */
export async function assertLocalAbsent(path: string): Promise<void> {
  const found = await look(path);
  if (!found) return;
  if (!found.isDirectory()) throw new Error(appeared);
  const entries = await readdir(path, { recursive: true, withFileTypes: true });
  if (!entries.every((entry) => entry.isDirectory())) throw new Error(`${path} is in the way`);
  const folders = entries.map(({ parentPath, name }) => join(parentPath, name));
  for (const folder of [path, ...folders].reverse()) await rmdir(folder);
}

/** The innermost folder on the way from the chosen one to a path. */
export function findFolderTowards(root: string, path: string): Promise<string> {
  return walkTowards(root, path, false);
}

/** Makes the folders that a path still needs. */
export async function makeFoldersTowards(root: string, path: string): Promise<void> {
  await walkTowards(root, path, true);
}

/** A link could lead anywhere, also one that has come since the review: none is followed. */
async function walkTowards(root: string, path: string, makesFolders: boolean): Promise<string> {
  const wanted = dirname(path);
  // Mostly it is there without a link on the way, which takes one look. So that no file is taken for it, it ends in a separator.
  if ((await realpath(wanted + sep).catch(() => undefined)) === wanted) return wanted;
  const real = await realpath(root).catch(unlessCoded('ENOENT'));
  if (real !== root) throw new Error(`${root} is ${real ? 'another folder now' : 'gone'}; compare again`);
  let folder = root;
  for (const name of relative(root, wanted).split(sep).filter(Boolean)) {
    const next = join(folder, name);
    let found = await look(next);
    if (!found && makesFolders) {
      await mkdir(next).catch(unlessCoded('EEXIST'));
      found = await look(next);
    }
    if (found?.isSymbolicLink()) throw new Error(`${next} is a link, which no sync follows`);
    if (!found?.isDirectory()) {
      if (makesFolders) throw new Error(`${next} is in the way`);
      return folder;
    }
    folder = next;
  }
  return folder;
}

/** Removes files below the folder that nobody needs, as far as that can be done. */
export async function removeParts(root: string, names: readonly string[]): Promise<void> {
  await inLanes(8, names, async (name) => {
    const path = resolveSyncLocalPath(root, name);
    await findFolderTowards(root, path)
      .then(() => unlink(path))
      .catch(() => {});
  });
}

/** Removes a file, if it is there. */
export async function removeFile(path: string): Promise<void> {
  await unlink(path).catch(unlessCoded('ENOENT'));
}

/** Whether there is anything at a path. */
export async function isThere(path: string): Promise<boolean> {
  return (await look(path)) !== undefined;
}

/** What is at a path, without following a link; nothing only when the file system says so. */
async function look(path: string): Promise<Stats | undefined> {
  return (await fileStatus(path).catch(unlessCoded('ENOENT', 'ENOTDIR'))) ?? undefined;
}

function unlessCoded(...codes: string[]): (error: unknown) => void {
  return (error) => {
    if (!hasCode(error, ...codes)) throw error;
  };
}
