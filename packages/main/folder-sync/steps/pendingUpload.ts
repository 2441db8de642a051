import type { MultipartUploadState } from '../../transfers/index.ts';
import type { PendingUploadEntry } from '../store/pendingUploads.ts';
import { computeAdaptivePartSize } from './adaptivePartSize.ts';
import { keyOf } from './step.ts';
import type { LargeUpload, UploadScope } from './uploadInParts.ts';

/** What an earlier upload of a file has left. */
export function findPending(
  { store, profile }: UploadScope,
  relPath: string,
): PendingUploadEntry | undefined {
  return store.pendingUploads.getPendingUpload(profile.id, relPath);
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

/** An upload that begins: nothing tells yet what the server will call it. */
export function beginningEntry(
  scope: UploadScope,
  { upload }: Pick<LargeUpload, 'upload'>,
): PendingUploadEntry {
  const { profile, services, owner } = scope;
  return {
    profileId: profile.id,
    relPath: upload.relPath,
    uploadId: '',
    bucket: profile.bucketName,
    s3Key: keyOf(scope, upload.relPath),
    region: profile.region,
    totalBytes: upload.size,
    createdAt: new Date().toISOString(),
    endpoint: owner.endpoint,
    accountIdentifier: services.identity.accountIdentifiers()[0],
  };
}

/** An upload that has begun, with all that is needed to go on with it. */
export function entryOf(
  scope: UploadScope,
  large: LargeUpload,
  state: MultipartUploadState,
): PendingUploadEntry {
  const { uploadId, createdAt, partSize, sha256, mtimeMs, completionToken } = state;
  const { expectedRemoteEtag, expectedRemoteAbsent } = state;
  return {
    ...beginningEntry(scope, large),
    ...{ uploadId, createdAt, partSize, sha256, completionToken, expectedRemoteEtag, expectedRemoteAbsent },
    sourceMtimeMs: mtimeMs,
    md5: large.upload.md5,
    contentType: large.contentType,
  };
}

/** The same as `uploadFileMultipart` takes it; nothing when the upload has not begun. */
export function stateOf(
  entry: PendingUploadEntry | undefined,
  filePath: string,
): MultipartUploadState | undefined {
  if (!entry?.uploadId) return undefined;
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
