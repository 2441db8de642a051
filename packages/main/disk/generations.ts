import { copyFileSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { copyFile, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { flushFolder, flushFolderNow, renameFile, replaceFile } from '@corvane/shell/storage/replaceFile.ts';
import { messageOf } from '../errors/messageOf.ts';

/** Where a file's next content is until it is whole. */
const temporaryOf = (path: string) => `${path}.tmp`;
/** Where a file's last content is. */
export const backupOf = (path: string) => `${path}.bak`;

interface Generation<Content> {
  source: 'primary' | 'temp' | 'backup';
  path: string;
  mtimeMs: number;
  content: Content;
}

/**
 * The newest content among a file, one that was written but not yet put in its place, and the backup; nothing when there
 * is none. `read` fails for a damaged text; the file itself is put aside then. A file that cannot be read is an error, unless
 * it is expendable.
 */
export function readNewest<Content extends object>(
  path: string,
  read: (text: string) => Content,
  tag: string,
  { isExpendable = false } = {},
): Content | undefined {
  const readGeneration = (
    source: Generation<Content>['source'],
    place: string,
  ): Generation<Content> | undefined => {
    let file: ReturnType<typeof readIfThere>;
    try {
      file = readIfThere(place);
      return file && { source, path: place, mtimeMs: file.mtimeMs, content: read(file.text) };
    } catch (error) {
      if (!file && !isExpendable) throw error;
      const reason = `[${tag}] Ignoring unreadable ${source} ${place}: ${messageOf(error)}`;
      // The others are only cut short by a crash, and the next write replaces them.
      const aside = file && source === 'primary' && `${place}.${Date.now()}.damaged`;
      if (aside) renameSync(place, aside);
      console.warn(aside ? `${reason} It is kept as ${aside}` : reason);
      return undefined;
    }
  };
  const [newest] = [
    readGeneration('primary', path),
    readGeneration('temp', temporaryOf(path)),
    readGeneration('backup', backupOf(path)),
  ]
    .filter((generation) => generation !== undefined)
    .sort((a, b) => b.mtimeMs - a.mtimeMs);
  if (newest?.source === 'temp') {
    try {
      renameFile(newest.path, path);
    } catch (error) {
      console.warn(`[${tag}] Recovered temp snapshot but could not promote it: ${messageOf(error)}`);
    }
  }
  if (newest && newest.source !== 'primary') {
    const count = Object.keys(newest.content).length;
    console.warn(`[${tag}] Recovered ${count} rows from ${newest.source} ${newest.path}`);
  }
  return newest?.content;
}

/** Where a backup is until it is whole: a full disk must not cut off the one that is there. */
const nextBackupOf = (path: string) => `${path}.bak.tmp`;

/** Replaces a file and keeps the old one as its backup. Returns once that survives a power cut; a failure leaves the old file. */
export async function replaceWithBackup(path: string, text: string): Promise<void> {
  const temporary = temporaryOf(path);
  await copyFile(path, nextBackupOf(path))
    .then(() => renameFile(nextBackupOf(path), backupOf(path)))
    .catch(() => rm(nextBackupOf(path), { force: true }));
  try {
    await writeFile(temporary, text, { mode: 0o600, flush: true });
    renameFile(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
  await flushFolder(dirname(path));
}

/** Does as `replaceWithBackup` before the call returns. For what changes rarely: a disk may take long. */
export function replaceWithBackupNow(path: string, text: string): void {
  if (statSync(path, { throwIfNoEntry: false })) {
    try {
      copyFileSync(path, nextBackupOf(path));
      renameFile(nextBackupOf(path), backupOf(path));
    } catch (error) {
      rmSync(nextBackupOf(path), { force: true });
      throw error;
    }
  }
  rmSync(temporaryOf(path), { force: true });
  replaceFile(path, text, temporaryOf(path));
  flushFolderNow(dirname(path));
}

function readIfThere(path: string): { text: string; mtimeMs: number } | undefined {
  try {
    return { text: readFileSync(path, 'utf8'), mtimeMs: statSync(path).mtimeMs };
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}
