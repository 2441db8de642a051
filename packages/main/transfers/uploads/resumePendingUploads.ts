import { access } from 'node:fs/promises';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { isSameOwner } from '../../connections/index.ts';
import { getUploadKey } from '../cancelledUploads.ts';
import { isEditInPlaceUploadState, type UploadStateEntry } from '../resume-journal/uploadStateEntry.ts';
import { canceled as canceledResult, fileIsGone } from './fileUploads.ts';
import { validateFilePath } from './localPathPolicy.ts';
import type { UploadServices } from './uploadServices.ts';

interface ResumeOptions {
  /** Whether the owner is still there, and nothing was stopped meanwhile. */
  isGoing(): boolean;
  /** Whether somebody else sees to the upload already. */
  isTaken(row: UploadStateEntry): boolean;
  /** Goes on with an upload; returns when that has ended. */
  resume(row: UploadStateEntry): Promise<UploadResult>;
  /** Throws away what an upload has sent, for this reason. */
  discard(row: UploadStateEntry, reason: string): Promise<void>;
}

/**
 * Settles what the owner's earlier uploads have left, one after another: goes on with those that were interrupted, and
 * throws away the parts of those that were cancelled or cannot go on.
 */
export async function resumePendingUploads(
  services: UploadServices,
  owner: Owner,
  options: ResumeOptions,
): Promise<void> {
  const { resumeJournal } = services;
  for (const stateKey of Object.keys(await resumeJournal.getUploadState())) {
    if (!options.isGoing()) return;
    // The upload before may have taken hours.
    const row = (await resumeJournal.getUploadState())[stateKey];
    if (!row || !isSameOwner(row, owner) || isEditInPlaceUploadState(row) || options.isTaken(row)) continue;
    try {
      await settle(services, row, owner, options);
    } catch (error) {
      console.error(`[resumePendingUploads] ${row.s3Key} could not go on:`, error);
    }
  }
}

async function settle(
  { cancelledUploads, shell }: UploadServices,
  row: UploadStateEntry,
  { endpoint }: Owner,
  { resume, discard }: ResumeOptions,
): Promise<void> {
  const { bucketName, s3Key, filePath, canceled, status } = row;
  const isCanceled = canceled || cancelledUploads.has(getUploadKey(endpoint, bucketName, s3Key));
  // A pause is the user's decision: only the user ends it.
  if (status === 'paused' && !isCanceled) return;
  const obstacle = isCanceled ? canceledResult.error : await obstacleTo(filePath, shell.userDataFolder);
  if (obstacle === undefined) await resume(row);
  else await discard(row, obstacle);
}

/** Why a file cannot be uploaded, as far as that is plain. */
async function obstacleTo(filePath: string, userDataFolder: string): Promise<string | undefined> {
  const check = validateFilePath(filePath, userDataFolder);
  if (!check.valid) return check.error;
  return (await isThere(filePath)) ? undefined : fileIsGone;
}

/** Whether there is a file; also when it cannot be reached, as on a drive that is asleep. */
export function isThere(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    (error) => error.code !== 'ENOENT',
  );
}
