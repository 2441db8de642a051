import { once } from 'node:events';
import { regionCorrectClient } from '../../../connections/index.ts';
import { messageOf } from '../../../messageOf.ts';
import { isOfflineError, isTransientTransferError, withTransientRetry } from '../../transientErrors.ts';
import type { UploadServices } from '../uploadServices.ts';
import { checkBucketHasWebsiteHosting } from '../websiteHosting.ts';
import { askAboutTaken, type TakenChoice } from './askAboutTaken.ts';
import { findTakenKeys } from './findTakenKeys.ts';
import { type SessionOrder, SessionRecord } from './sessionRecord.ts';
import { planUpload, type UploadPlan } from './uploadPlan.ts';

/** What a session knows when it begins to send. */
export interface PreparedSession extends UploadPlan {
  /** The bucket's. */
  region: string;
  hasWebsiteHosting: boolean;
  /** Whether what was free is written only if it still is. */
  isConditional: boolean;
  /** Objects that were there before, and that the user lets go. */
  replaced: ReadonlySet<string>;
  /** Objects that the user keeps. */
  skipped: ReadonlySet<string>;
  /** Objects that have come while the session was interrupted: its own, or somebody else's. */
  unexplained: ReadonlySet<string>;
  record: SessionRecord | undefined;
}

export interface PrepareOptions {
  /** For the record. */
  id: string;
  /** What an earlier run has left. */
  record: SessionRecord | undefined;
  onFailure(s3Key: string, filePath: string, error: string): void;
  /** Aborted when nobody needs the answer any more. */
  signal: AbortSignal;
}

const nothing: ReadonlySet<string> = new Set();

/** Finds out what is to be sent, and asks the user before anything is replaced. Nothing when the user wants to stop. */
export async function prepareSession(
  services: UploadServices,
  order: SessionOrder,
  { id, record, onFailure, signal }: PrepareOptions,
): Promise<PreparedSession | undefined> {
  const { shell, getMainWindow } = services;
  const { files, emptyFolders } = await planUpload(order, shell.userDataFolder, onFailure);
  for (const key of record?.done ?? []) files.delete(key);
  // Without a network it waits for one.
  const patience = { signal, onOffline: () => {} };
  const { taken, ...bucket } = await withTransientRetry(() => lookAtBucket(services, order, files), patience);
  if (signal.aborted) return undefined;
  const prepared = {
    ...bucket,
    files,
    emptyFolders: emptyFolders.filter(({ s3Key }) => !record?.done.has(`${s3Key}/`)),
    // Many other servers do not know the condition: there the look must do, unless there was none.
    isConditional: !taken || order.owner.endpoint === 'aws',
  };
  if (record) {
    const { replaced } = record;
    return {
      ...prepared,
      replaced,
      skipped: nothing,
      unexplained: (taken ?? nothing).difference(replaced),
      record,
    };
  }

  let choice: TakenChoice = 'replace';
  if (taken?.size) {
    const question = { ...order, taken, total: files.size };
    const stopped = once(signal, 'abort').then(() => 'cancel' as const);
    choice = await Promise.race([askAboutTaken(shell.dialogs, getMainWindow(), question), stopped]);
  }
  if (choice === 'cancel') return undefined;
  const [replaced, skipped] = choice === 'skip' ? [nothing, taken ?? nothing] : [taken ?? nothing, nothing];
  for (const key of skipped) files.delete(key);
  const newRecord = await SessionRecord.create(shell.userDataFolder, id, order, {
    replaced,
    done: skipped,
  }).catch((error) => {
    console.error('[uploads] No record of an upload session can be kept:', error);
    return undefined;
  });
  return { ...prepared, replaced, skipped, unexplained: nothing, record: newRecord };
}

/** Finds out where the bucket is, whom its objects are for, and which keys are taken; these only if it tells. */
async function lookAtBucket(
  { clients }: UploadServices,
  order: SessionOrder,
  files: ReadonlyMap<string, unknown>,
): Promise<{ region: string; hasWebsiteHosting: boolean; taken: Set<string> | undefined }> {
  const { bucketName } = order;
  const client = await regionCorrectClient(
    (operation) => clients.executeWithRegionFix(operation),
    bucketName,
  );
  const [region, hasWebsiteHosting, taken] = await Promise.all([
    client.config.region(),
    checkBucketHasWebsiteHosting(client, bucketName),
    findTakenKeys(client, order, files.keys()).catch((error) => {
      if (isTransientTransferError(error) || isOfflineError(error)) throw error;
      // Who may write may not always look.
      console.warn(`[uploads] Could not look at ${bucketName}: ${messageOf(error)}`);
      return undefined;
    }),
  ]);
  return { region, hasWebsiteHosting, taken };
}
