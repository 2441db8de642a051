import { AbortMultipartUploadCommand } from '@aws-sdk/client-s3';
import { hasCode, httpStatusOf, isOffline } from '../../awsErrors.ts';
import { holdClient, uninterrupted } from '../../connections/index.ts';
import { messageOf } from '../../messageOf.ts';
import { activeProfile } from '../../workbench/index.ts';
import type { PendingAbortRecord } from '../store/pendingAborts.ts';
import type { PendingUploadEntry } from '../store/pendingUploads.ts';
import type { RunScope } from './step.ts';

type Context = Pick<RunScope, 'services' | 'store'>;

/** What has come of an attempt to have an upload thrown away. */
export type AbortResult = 'ok' | 'gone' | 'non-retryable' | 'transient';

const minute = 60_000;
/** In milliseconds. Who stops a run waits for it. */
const longestAbort = 5000;

/** Only the word that there is no such upload counts: a missing bucket may be another server's. */
export function classifyAbortError(error?: unknown): AbortResult {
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
 * Has the server throw away what it has of an upload, as S3 charges for it. What cannot be done now is tried again, until
 * the server says that nothing is left. Never fails.
 */
export async function discardUpload(
  context: Context,
  entry: PendingUploadEntry,
  reason: string,
): Promise<void> {
  const { profileId, relPath, uploadId, bucket, s3Key, region, endpoint, accountIdentifier } = entry;
  const now = Date.now();
  const record: PendingAbortRecord = {
    ...{ profileId, uploadId, bucket, s3Key, region },
    ...{ attempts: 0, nextAttemptAt: now, lastError: reason, createdAt: now },
    endpoint: endpoint ?? null,
    accountIdentifier: accountIdentifier ?? null,
  };
  const { pendingAborts, pendingUploads } = context.store;
  try {
    // In this order, so that a program that ends in between knows of the upload twice, and not never.
    pendingAborts.addPendingAbort(record);
    pendingUploads.removePendingUpload(profileId, relPath);
    await tryAbort(context, record);
  } catch (error) {
    console.error(`[folderSync] The end of the upload of ${s3Key} could not be noted:`, messageOf(error));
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

/** Whether who is signed in has begun the upload, at the same server, and may change something there now. */
function isReachable(
  { identity, workbench }: RunScope['services'],
  { endpoint, accountIdentifier }: PendingAbortRecord,
): boolean {
  // Earlier versions sent large files to AWS only, and did not note whose they were.
  if (identity.currentOwner()?.endpoint !== (endpoint ?? 'aws')) return false;
  const isOwn = accountIdentifier === null || identity.accountIdentifiers().includes(accountIdentifier);
  return isOwn && !workbench.profiles.blocks(activeProfile(workbench));
}
