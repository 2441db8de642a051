import { HeadObjectCommand } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../../async/transientRetry.ts';
import { hasCode, isAccessDenied, isTransientTransferError } from '../../../errors/awsErrors.ts';
import { messageOf } from '../../../errors/messageOf.ts';
import { isSameETag } from '../../../s3/eTags.ts';
import type { UploadServices } from '../uploadServices.ts';
import { checkBucketHasWebsiteHosting } from '../websiteHosting.ts';
import { askAboutTaken } from './askAboutTaken.ts';
import { findTakenKeys } from './findTakenKeys.ts';
import type { Decision, SessionOrder, SessionRecord } from './sessionRecord.ts';
import { planUpload, type UploadPlan } from './uploadPlan.ts';

/** What a session knows when it begins to send. */
export interface PreparedSession extends UploadPlan, Decision {
  /** The bucket's. */
  region: string;
  hasWebsiteHosting: boolean;
  /** Objects that have come while the session was interrupted: its own, or somebody else's. */
  unexplained: ReadonlySet<string>;
}

interface PrepareOptions {
  onFailure(s3Key: string, filePath: string, error: string): void;
  /** Returns when the session's owner is signed in. */
  ownersTurn(): Promise<unknown>;
  /** Aborted when nobody needs the answer any more. */
  signal: AbortSignal;
}

const nothing: ReadonlyMap<string, string | undefined> = new Map();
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
    unexplained: new Set<string>(),
  };
  if (record.isDecided) {
    const { replaced } = record;
    const isAsDecided = ([key, eTag]: [string, string | undefined]) =>
      replaced.has(key) && isSameETag(replaced.get(key) ?? eTag, eTag);
    const others = [...(taken ?? nothing)].filter((found) => !isAsDecided(found));
    return { ...prepared, replaced, unexplained: new Set(others.map(([key]) => key)) };
  }

  const question = { ...order, taken: taken ?? nothing, total: files.size };
  const choice = taken?.size ? await askAboutTaken(shell.dialogs, getMainWindow(), question) : 'replace';
  if (choice === 'cancel' || signal.aborted) return undefined;
  const [replaced, kept] =
    choice === 'skip' ? [nothing, question.taken] : [await pin(services, order, question.taken), nothing];
  for (const key of kept.keys()) files.delete(key);
  await record.decide({ replaced, kept });
  return { ...prepared, replaced, kept };
}

/** Leaves out the ETags where S3 would take no condition on them, as the user has no right to read objects. */
async function pin(
  { clients }: Pick<UploadServices, 'clients'>,
  { bucketName, region }: Pick<SessionOrder, 'bucketName' | 'region'>,
  taken: ReadonlyMap<string, string | undefined>,
): Promise<ReadonlyMap<string, string | undefined>> {
  const [first] = taken.keys();
  if (first === undefined) return taken;
  try {
    await clients.getClient(region).send(new HeadObjectCommand({ Bucket: bucketName, Key: first }));
  } catch (error) {
    if (isAccessDenied(error)) return new Map(Array.from(taken.keys(), (key) => [key, undefined]));
  }
  return taken;
}

/** Finds out where the bucket is, whom its objects are for, and which keys are taken; these only if it tells. */
export async function lookAtBucket(
  { clients }: Pick<UploadServices, 'clients'>,
  order: Pick<SessionOrder, 'bucketName' | 's3BasePrefix'>,
  keys: Iterable<string>,
): Promise<{
  region: string;
  hasWebsiteHosting: boolean;
  taken: Map<string, string | undefined> | undefined;
}> {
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
