import type { UploadStateEntry } from '../../transfers/index.ts';
import type { PendingUploadEntry } from '../store/pendingUploads.ts';
import { computeAdaptivePartSize } from './adaptivePartSize.ts';
import type { LargeUpload } from './largeUpload.ts';
import type { UploadScope } from './sendOnce.ts';
import { keyOf } from './step.ts';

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
    entry.uploadId !== '' &&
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

/** What the journal keeps of an upload: all that is needed to go on with it, once the server has begun it. */
export function entryOf(
  { profile, services, owner }: UploadScope,
  { upload, contentType }: Pick<LargeUpload, 'upload' | 'contentType'>,
  row: UploadStateEntry,
): PendingUploadEntry {
  const { uploadId, partSize, completionToken, sourceMtimeMs } = row;
  return {
    ...{ uploadId, partSize, completionToken, sourceMtimeMs, contentType },
    profileId: profile.id,
    relPath: upload.relPath,
    bucket: row.bucketName,
    s3Key: row.s3Key,
    region: profile.region,
    totalBytes: upload.size,
    createdAt: row.createdAt ?? new Date().toISOString(),
    sha256: row.sourceSha256,
    md5: upload.md5,
    expectedRemoteEtag: row.ifMatch,
    expectedRemoteAbsent: row.ifNoneMatch && true,
    endpoint: owner.endpoint,
    accountIdentifier: services.identity.accountIdentifiers()[0],
  };
}

/** The same as uploads take it. */
export function rowOf(entry: PendingUploadEntry, filePath: string): UploadStateEntry {
  const { uploadId, s3Key, partSize, createdAt, completionToken, sourceMtimeMs } = entry;
  return {
    ...{ filePath, uploadId, s3Key, partSize, createdAt, completionToken, sourceMtimeMs },
    bucketName: entry.bucket,
    sourceSize: entry.totalBytes,
    sourceSha256: entry.sha256,
    status: 'uploading',
  };
}
