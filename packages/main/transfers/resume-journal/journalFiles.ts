import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';
import { readNewest, replaceWithBackup } from '../../disk/generations.ts';
import type { UploadStates } from './uploadStateEntry.ts';
import { validRows } from './validRows.ts';

/** The newest rows among the journal's file, one that was written but not yet put in its place, and the backup. */
export function readNewestRows(path: string): UploadStates {
  // Without the journal uploads begin anew, but they work.
  return readNewest(path, validRows, 'uploadState', { isExpendable: true }) ?? {};
}

/** Replaces the journal's file, and returns once that survives a power cut. A failure leaves the old file. */
export async function writeRows(path: string, rows: UploadStates): Promise<void> {
  await mkdir(dirname(path), { recursive: true });
  await replaceWithBackup(path, JSON.stringify(rows, null, 2));
}
