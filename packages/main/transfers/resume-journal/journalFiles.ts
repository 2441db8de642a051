import { copyFile, mkdir, rm, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { flushFolder, renameFile } from '@corvane/shell/storage/replaceFile.ts';
import { backupOf, readNewest, temporaryOf } from '../../generations.ts';
import type { UploadStates } from './uploadStateEntry.ts';
import { validRows } from './validRows.ts';

/** The newest rows among the journal's file, one that was written but not yet put in its place, and the backup. */
export function readNewestRows(path: string): UploadStates {
  // Without it uploads begin anew, but they work.
  return readNewest(path, validRows, 'uploadState', { isExpendable: true }) ?? {};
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
