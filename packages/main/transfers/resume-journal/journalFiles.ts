import { copyFile, mkdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { flushFolder, renameFile } from '@corvane/shell/storage/replaceFile.ts';
import { messageOf } from '../../messageOf.ts';
import type { UploadStates } from './uploadStateEntry.ts';
import { validRows } from './validRows.ts';

interface Generation {
  source: 'primary' | 'temp' | 'backup';
  path: string;
  mtimeMs: number;
  rows: UploadStates;
}

/** The newest rows among the journal's file, one that was written but not yet put in its place, and the backup. */
export async function readNewestRows(path: string): Promise<UploadStates> {
  const found = await Promise.all([
    readGeneration('primary', path),
    readGeneration('temp', temporaryOf(path)),
    readGeneration('backup', backupOf(path)),
  ]);
  const [newest] = found
    .filter((generation) => generation !== undefined)
    .sort((a, b) => b.mtimeMs - a.mtimeMs);
  if (!newest) return {};
  if (newest.source === 'temp') {
    try {
      renameFile(newest.path, path);
    } catch (error) {
      console.warn(`[uploadState] Recovered temp snapshot but could not promote it: ${messageOf(error)}`);
    }
  }
  if (newest.source !== 'primary') {
    const count = Object.keys(newest.rows).length;
    console.warn(`[uploadState] Recovered ${count} rows from ${newest.source} ${newest.path}`);
  }
  return newest.rows;
}

async function readGeneration(source: Generation['source'], path: string): Promise<Generation | undefined> {
  try {
    const [text, { mtimeMs }] = await Promise.all([readFile(path, 'utf8'), stat(path)]);
    return { source, path, mtimeMs, rows: validRows(text) };
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') {
      console.warn(`[uploadState] Ignoring unreadable ${source} ${path}: ${messageOf(error)}`);
    }
    return undefined;
  }
}

/** Replaces the journal's file, and returns once that survives a power cut. A failure leaves the old file. */
export async function writeRows(path: string, rows: UploadStates): Promise<void> {
  const temporary = temporaryOf(path);
  await copyFile(path, backupOf(path)).catch(() => {});
  try {
    await mkdir(dirname(path), { recursive: true });
    await writeFile(temporary, JSON.stringify(rows, null, 2), { mode: 0o600, flush: true });
    renameFile(temporary, path);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw error;
  }
  await flushFolder(dirname(path));
}

const temporaryOf = (path: string) => `${path}.tmp`;
const backupOf = (path: string) => `${path}.bak`;
