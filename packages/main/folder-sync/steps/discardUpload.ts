import { AbortMultipartUploadCommand } from '@aws-sdk/client-s3';
import { holdClient, uninterrupted } from '../../connections/index.ts';
import { isIn } from '../../disk/findAround.ts';
import { hasCode, httpStatusOf, isOffline } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { findUnansweredUploads } from '../../transfers/index.ts';
import { isReadOnly } from '../../workbench/index.ts';
import type { PendingAbortRecord } from '../store/pendingAborts.ts';
import type { PendingUploadEntry } from '../store/pendingUploads.ts';
import type { RunScope } from './step.ts';

type Context = Pick<RunScope, 'services' | 'store'>;

/** What has come of an attempt to have an upload thrown away. */
type AbortResult = 'ok' | 'gone' | 'non-retryable' | 'transient';

const minute = 60_000;
/** In milliseconds. Who stops a run waits for it. */
const longestAbort = 5000;

/** Only the word that there is no such upload counts: a missing bucket may be another server's. */
function classifyAbortError(error?: unknown): AbortResult {
  if (!error) return 'ok';
  if (hasCode(error, 'NoSuchUpload')) return 'gone';
  const isRefused = httpStatusOf(error) === 403 || hasCode(error, 'AccessDenied', 'InvalidClientTokenId');
  return isRefused || hasCode(error, 'NoSuchBucket') ? 'non-retryable' : 'transient';
}

/** In milliseconds, after so many failed attempts: at most an hour. */
export function nextAbortAttemptDelay(attempts: number): number {
  return Math.min(minute * 2 ** (attempts - 1), 60 * minute);
}

/**
 * Has the server throw away what it has of an upload, as S3 charges for it; without a name, of those that it may have begun
 * without an answer. What cannot be done now is tried again, until the server says that nothing is left. Never fails.
 */
export async function discardUpload(
  context: Context,
  entry: PendingUploadEntry,
  reason: string,
): Promise<void> {
  const { profileId, relPath, bucket, s3Key, region, endpoint = null, accountIdentifier = null } = entry;
  const { pendingAborts, pendingUploads } = context.store;
  const now = Date.now();
  try {
    const uploadIds = entry.uploadId ? [entry.uploadId] : await findUnanswered(context, entry);
    const records = uploadIds.map((uploadId) => ({
      ...{ profileId, uploadId, bucket, s3Key, region, endpoint, accountIdentifier },
      ...{ attempts: 0, nextAttemptAt: now, lastError: reason, createdAt: now },
    }));
    // In this order, so that a program that ends in between knows of the upload twice, and not never.
    for (const record of records) pendingAborts.addPendingAbort(record);
    if (pendingUploads.getPendingUpload(profileId, relPath)?.uploadId === entry.uploadId)
      await pendingUploads.removePendingUpload(profileId, relPath);
    for (const record of records) await tryAbort(context, record);
  } catch (error) {
    console.error(`[folderSync] What is left of the upload of ${s3Key} stays for now:`, messageOf(error));
  }
}

/**
 * Throws away all that a profile has left, but not of the files and folders of these paths. A run that has come to its end
 * keeps those that it was to send: no later one wants the others.
 */
export async function discardUploads(
  context: Context,
  profileId: string,
  kept: ReadonlySet<string> = new Set(),
): Promise<void> {
  for (const entry of context.store.pendingUploads.getPendingUploads(profileId)) {
    if (!isIn(kept, entry.relPath)) await discardUpload(context, entry, 'Multipart cleanup pending');
  }
}

/** Tries it once, if this is up to who is signed in. Answers how often it has failed by now; nothing when it has not. */
export async function tryAbort(
  { services, store }: Context,
  record: PendingAbortRecord,
): Promise<number | undefined> {
  if (!isReachable(services, record)) return undefined;
  const { profileId, uploadId, bucket, s3Key } = record;
  const command = new AbortMultipartUploadCommand({ Bucket: bucket, Key: s3Key, UploadId: uploadId });
  const failure = await uninterrupted(async () => {
    await holdClient(services)().send(command, { abortSignal: AbortSignal.timeout(longestAbort) });
  }).catch((error: unknown) => error);
  // It waits for the network without being counted.
  if (isOffline(failure)) return undefined;
  const result = classifyAbortError(failure);
  if (result === 'ok' || result === 'gone') {
    store.pendingAborts.removePendingAbort(profileId, uploadId);
    return undefined;
  }
  const attempts = record.attempts + 1;
  const reason =
    result === 'transient' ? 'Transient abort failure' : 'Abort blocked by permissions or credentials';
  const next = Date.now() + nextAbortAttemptDelay(attempts);
  store.pendingAborts.recordAbortAttemptFailure(profileId, uploadId, reason, next);
  return attempts;
}

async function findUnanswered({ services }: Context, entry: PendingUploadEntry): Promise<string[]> {
  if (!isReachable(services, entry)) throw new Error('Its owner is not signed in.');
  const { bucket, s3Key: key } = entry;
  return await uninterrupted(() => {
    const client = holdClient(services)();
    return findUnansweredUploads({ client, bucket, key }, AbortSignal.timeout(longestAbort));
  });
}

/** Whether who is signed in has begun the upload, at the same server, and may change something there now. */
export function isReachable(
  { identity, workbench }: RunScope['services'],
  {
    endpoint,
    accountIdentifier,
  }: Pick<PendingUploadEntry | PendingAbortRecord, 'endpoint' | 'accountIdentifier'>,
): boolean {
  // Earlier versions sent large files to AWS only, and did not note whose they were.
  if (identity.currentOwner()?.endpoint !== (endpoint ?? 'aws')) return false;
  const isOwn = !accountIdentifier || identity.accountIdentifiers().includes(accountIdentifier);
  return isOwn && !isReadOnly(workbench);
}
