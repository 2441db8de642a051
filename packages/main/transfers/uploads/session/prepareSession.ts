import { withTransientRetry } from '../../../async/transientRetry.ts';
import { hasCode, isTransientTransferError } from '../../../errors/awsErrors.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import type { UploadServices } from '../uploadServices.ts';
import { checkBucketHasWebsiteHosting } from '../websiteHosting.ts';
import { askAboutTaken } from './askAboutTaken.ts';
import { findTakenKeys } from './findTakenKeys.ts';
import type { SessionOrder, SessionRecord } from './sessionRecord.ts';
import { planUpload, type UploadPlan } from './uploadPlan.ts';

/** What a session knows when it begins to send. */
export interface PreparedSession extends UploadPlan {
  /** The bucket's. */
  region: string;
  hasWebsiteHosting: boolean;
  /** Objects that were there before, and that the user lets go. */
  replaced: ReadonlySet<string>;
  /** Objects that the user keeps. */
  kept: ReadonlySet<string>;
  /** Objects that have come while the session was interrupted: its own, or somebody else's. */
  unexplained: ReadonlySet<string>;
}

export interface PrepareOptions {
  onFailure(s3Key: string, filePath: string, error: string): void;
  /** Returns when the session's owner is signed in. */
  ownersTurn(): Promise<unknown>;
  /** Aborted when nobody needs the answer any more. */
  signal: AbortSignal;
}

const nothing: ReadonlySet<string> = new Set();
/** The look at the bucket is as patient as the uploads themselves: this is half a minute. */
const maxAttempts = 8;

/** Finds out what is to be sent, and asks the user before anything is replaced. Nothing when the user wants to stop. */
export async function prepareSession(
  services: UploadServices,
  record: SessionRecord,
  { onFailure, ownersTurn, signal }: PrepareOptions,
): Promise<PreparedSession | undefined> {
  const { order, done } = record;
  const { shell, getMainWindow } = services;
  const { files, emptyFolders } = await planUpload(order, shell.userDataFolder, onFailure);
  for (const key of done) files.delete(key);
  const look = async () => {
    await ownersTurn();
    signal.throwIfAborted();
    return await lookAtBucket(services, order, files.keys());
  };
  // Without a network the look waits for one.
  const { taken, ...bucket } = await withTransientRetry(look, { signal, maxAttempts, onOffline() {} });
  if (signal.aborted) return undefined;
  const prepared = {
    ...bucket,
    files,
    emptyFolders: emptyFolders.filter(({ s3Key }) => !done.has(`${s3Key}/`)),
    kept: nothing,
    unexplained: nothing,
  };
  if (record.isDecided) {
    const { replaced } = record;
    return { ...prepared, replaced, unexplained: (taken ?? nothing).difference(replaced) };
  }

  const question = { ...order, taken: taken ?? nothing, total: files.size };
  const choice = taken?.size ? await askAboutTaken(shell.dialogs, getMainWindow(), question) : 'replace';
  if (choice === 'cancel' || signal.aborted) return undefined;
  const [replaced, kept] = choice === 'skip' ? [nothing, question.taken] : [question.taken, nothing];
  for (const key of kept) files.delete(key);
  await record.decide({ replaced, kept });
  return { ...prepared, replaced, kept };
}

/** Finds out where the bucket is, whom its objects are for, and which keys are taken; these only if it tells. */
export async function lookAtBucket(
  { clients }: Pick<UploadServices, 'clients'>,
  order: Pick<SessionOrder, 'bucketName' | 's3BasePrefix'>,
  keys: Iterable<string>,
): Promise<{ region: string; hasWebsiteHosting: boolean; taken: Set<string> | undefined }> {
  const { bucketName } = order;
  const client = clients.getClient();
  const region = await clients.findRegionOf(bucketName);
  const [hasWebsiteHosting, taken] = await Promise.all([
    checkBucketHasWebsiteHosting(client, bucketName),
    findTakenKeys(client, order, keys).catch((error) => {
      // An answer that cannot be relied on is worse than none.
      if (isTransientTransferError(error) || hasCode(error, 'InvalidResponse')) throw error;
      // Who may write may not always look.
      console.warn(`[uploads] Could not look at ${bucketName}: ${messageOf(error)}`);
      return undefined;
    }),
  ]);
  return { region, hasWebsiteHosting, taken };
}
