import { HeadBucketCommand, S3Client } from '@aws-sdk/client-s3';
import type { HttpHandlerOptions } from '@smithy/types';
import { isExpiredSignIn, isFailedCondition, isOffline } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { holdClient, isSameOwner, uninterrupted } from '../../connections/index.ts';
import { preserveRequestParams } from '../../preservation.ts';
import type { PreserveSet } from '../../preserveSet.ts';
import {
  MultipartSourceChangedError,
  MultipartStoppedError,
  MultipartTransferController,
  type MultipartUploadState,
  maybeThrottle,
  uploadFileMultipart,
} from '../../transfers/index.ts';
import type { WriteCondition } from '../../writeOnCondition.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import type { PendingUploadEntry } from '../store/pendingUploads.ts';
import { discardUpload } from './discardUpload.ts';
import { keyOf, type RunScope, type StepControl } from './step.ts';

export interface LargeUpload {
  upload: Pick<PlannedUpload, 'relPath' | 'absolutePath' | 'size' | 'md5'>;
  condition: WriteCondition;
  contentType: string;
  /** What is noted about the content. */
  metadata: Record<string, string>;
  /** What is kept of the object that it replaces. */
  preserve?: PreserveSet | undefined;
  /** Go on with an earlier upload or fail: for who does not know all that a new object is to have. */
  isOnlyResumed?: boolean | undefined;
}

export type UploadScope = Omit<RunScope, 'deviceId' | 'folder' | 'bucket'>;

const mebibyte = 1024 * 1024;
const partsAtOnce = 4;

/** In bytes: so large that S3's limit of 10,000 parts is not reached. */
export function computeAdaptivePartSize(size: number): number {
  return Math.max(10, Math.ceil(size / 9000 / mebibyte)) * mebibyte;
}

/** Sends a large file in parts. What was sent before a crash, a pause or a failure is not sent again. Answers the ETag. */
export async function uploadInParts(
  scope: UploadScope,
  upload: LargeUpload,
  control: StepControl,
): Promise<string | undefined> {
  const { relPath } = upload.upload;
  const earlier = findPending(scope, relPath);
  if (earlier && !isResumable(scope, upload, earlier)) {
    await discardUpload(scope, earlier, 'Multipart cannot be resumed safely');
  }
  try {
    return await uninterrupted(() => sendPatiently(scope, upload, control));
  } catch (error) {
    const left = findPending(scope, relPath);
    if (left && isGivenUp(error)) await discardUpload(scope, left, 'Multipart cancellation cleanup pending');
    throw error;
  }
}

/**
 * Whether an earlier upload can still become the object that is wanted now. Its condition was set when it began: an object
 * that has changed since would refuse it.
 */
export function isResumable(
  scope: UploadScope,
  { upload, condition }: Pick<LargeUpload, 'upload' | 'condition'>,
  entry: PendingUploadEntry,
): boolean {
  return (
    entry.endpoint === scope.owner.endpoint &&
    entry.bucket === scope.profile.bucketName &&
    entry.s3Key === keyOf(scope, upload.relPath) &&
    entry.totalBytes === upload.size &&
    entry.md5 === upload.md5 &&
    entry.partSize === computeAdaptivePartSize(upload.size) &&
    entry.expectedRemoteEtag === condition.IfMatch &&
    entry.expectedRemoteAbsent === (condition.IfNoneMatch && true)
  );
}

function findPending({ store, profile }: UploadScope, relPath: string): PendingUploadEntry | undefined {
  return store.pendingUploads.getPendingUploads(profile.id).find((entry) => entry.relPath === relPath);
}

/** Whether nobody will go on with an upload that has failed so. */
function isGivenUp(error: unknown): boolean {
  const isCancelled = error instanceof MultipartStoppedError && error.mode === 'cancel';
  return isCancelled || error instanceof MultipartSourceChangedError || isFailedCondition(error);
}

/** After an end of the network or of the keys it goes on, as soon as there are others. */
async function sendPatiently(
  scope: UploadScope,
  upload: LargeUpload,
  { signal, onProgress }: StepControl,
): Promise<string | undefined> {
  const controller = new MultipartTransferController();
  const stop = () => controller.stop((signal.reason as MultipartStoppedError).mode);
  signal.addEventListener('abort', stop);
  if (signal.aborted) stop();
  // It tells the user what it waits for.
  const waitForServer = async () => {
    const look = new HeadBucketCommand({ Bucket: scope.profile.bucketName });
    await scope.client.send(look, { abortSignal: signal });
  };
  try {
    for (;;) {
      try {
        return await send(scope, upload, { controller, onProgress, waitForServer });
      } catch (error) {
        if (!isOffline(error) && !isExpiredSignIn(error)) throw error;
        await waitForServer();
      }
    }
  } catch (error) {
    controller.throwIfStopped();
    throw error;
  } finally {
    signal.removeEventListener('abort', stop);
  }
}

interface Sending extends Pick<StepControl, 'onProgress'> {
  controller: MultipartTransferController;
  waitForServer(): Promise<void>;
}

async function send(
  scope: UploadScope,
  large: LargeUpload,
  { controller, onProgress, waitForServer }: Sending,
): Promise<string | undefined> {
  const { services, store, profile } = scope;
  const { upload, condition, contentType, metadata, preserve } = large;
  const { relPath, absolutePath: filePath, size, md5 } = upload;
  const entry = findPending(scope, relPath);
  const kept = preserveRequestParams(preserve);
  const getLimit = () => services.transferJournal.effectiveBandwidthLimit(profile.bandwidthLimitBps);
  // Each part has a limit of its own: together they keep to that of the file.
  const queueSize = getLimit() ? 1 : partsAtOnce;
  const { output } = await uploadFileMultipart({
    client: clientOfTheMoment(scope),
    bucket: profile.bucketName,
    key: keyOf(scope, relPath),
    filePath,
    partSize: computeAdaptivePartSize(size),
    queueSize,
    controller,
    existingState: entry && stateOf(entry, filePath),
    restartOnSourceMismatch: !large.isOnlyResumed,
    createParams: { ...kept, ContentType: contentType, Metadata: { ...kept.Metadata, ...metadata } },
    condition: { ifMatch: condition.IfMatch, ifNoneMatch: condition.IfNoneMatch },
    expectedSourceMd5: md5,
    transformBody: (body) => maybeThrottle(body, getLimit() / queueSize),
    persistState: async (state) => store.pendingUploads.addPendingUpload(entryOf(scope, large, state)),
    clearState: async () => store.pendingUploads.removePendingUpload(profile.id, relPath),
    onProgress,
    onOffline: () => void waitForServer().catch(() => {}),
  });
  return output.ETag;
}

/** For a transfer that sends its streams anew itself: takes up renewed keys, and speaks for nobody but the run's owner. */
function clientOfTheMoment({ services, owner }: UploadScope): S3Client {
  if (!isSameOwner(owner, services.identity.currentOwner())) {
    throw codedError('ConnectionChanged', 'Another account has signed in.');
  }
  const hold = holdClient(services);
  const send = (command: Parameters<S3Client['send']>[0], options: HttpHandlerOptions) =>
    hold().send(command, options);
  return Object.create(S3Client.prototype, { config: { get: () => hold().config }, send: { value: send } });
}

function stateOf(entry: PendingUploadEntry, filePath: string): MultipartUploadState {
  const { uploadId, bucket, createdAt, completionToken, expectedRemoteEtag } = entry;
  return {
    ...{ uploadId, bucket, createdAt, completionToken, expectedRemoteEtag, filePath },
    key: entry.s3Key,
    partSize: entry.partSize!,
    size: entry.totalBytes,
    mtimeMs: entry.sourceMtimeMs!,
    sha256: entry.sha256!,
    expectedRemoteAbsent: entry.expectedRemoteAbsent || undefined,
  };
}

function entryOf(
  { profile, services, owner }: UploadScope,
  { upload, contentType, metadata }: LargeUpload,
  state: MultipartUploadState,
): PendingUploadEntry {
  const { uploadId, bucket, createdAt, partSize, sha256, completionToken } = state;
  return {
    ...{ uploadId, bucket, createdAt, partSize, sha256, completionToken, contentType },
    profileId: profile.id,
    relPath: upload.relPath,
    s3Key: state.key,
    region: profile.region,
    totalBytes: state.size,
    md5: upload.md5,
    sourceMtimeMs: state.mtimeMs,
    deviceId: metadata['device-id'],
    localMtime: metadata['local-mtime'],
    expectedRemoteEtag: state.expectedRemoteEtag,
    expectedRemoteAbsent: state.expectedRemoteAbsent,
    endpoint: owner.endpoint,
    accountIdentifier: services.identity.accountIdentifiers()[0],
  };
}
