import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { messageOf } from '../../messageOf.ts';
import { createTransferId } from '../transfer-journal/transferId.ts';
import type { FileUpload, FileUploads, WriteOptions } from './fileUploads.ts';
import type { UploadServices } from './uploadServices.ts';
import { checkBucketHasWebsiteHosting } from './websiteHosting.ts';

/** What a caller decides about an upload and its entry in the list of transfers. */
export interface TransferOverride extends Omit<WriteOptions, 'hasWebsiteHosting'> {
  /** The entry to go on with. */
  id?: string | undefined;
  /** What the entry names as the source. */
  localPath?: string | undefined;
  resumable?: boolean | undefined;
}

/** Uploads one file by itself, and keeps its entry in the list of transfers. Fails when it cannot start. */
export function uploadSingleFile(
  { clients, transferJournal }: Pick<UploadServices, 'clients' | 'transferJournal'>,
  files: FileUploads,
  upload: FileUpload,
  { id, localPath = upload.filePath, resumable, ...options }: TransferOverride = {},
): Promise<UploadResult> {
  const { bucketName, s3Key, region, owner, editInPlace } = upload;

  /** The entry that an earlier run has left. A new one beside it would offer the same upload twice. */
  const findUnfinished = () =>
    transferJournal
      .listTransfers()
      .find(
        (entry) =>
          entry.resumable &&
          entry.direction === 'upload' &&
          entry.key === s3Key &&
          entry.bucket === bucketName &&
          entry.localPath === localPath,
      )?.id;

  return files.upload(upload, async ({ size, earlier, start }) => {
    const transferId = id ?? findUnfinished() ?? createTransferId('upload', bucketName, s3Key);
    const isResumable = resumable ?? earlier !== undefined;
    transferJournal.recordTransfer({
      id: transferId,
      direction: 'upload',
      status: 'active',
      bucket: bucketName,
      key: s3Key,
      region,
      profileName: owner.profileName ?? undefined,
      localPath,
      transferredBytes: 0,
      totalBytes: size,
      resumable: isResumable,
      completedAt: undefined,
      error: undefined,
      ...(editInPlace && { origin: 'edit-in-place', editSessionId: editInPlace.sessionId }),
    });
    const completedAt = () => new Date().toISOString();
    try {
      const hasWebsiteHosting =
        !options.preserve && (await checkBucketHasWebsiteHosting(clients.getClient(region), bucketName));
      const result = await start({ ifNoneMatch: earlier?.ifNoneMatch, ...options, hasWebsiteHosting });
      const { success, manuallyCanceled, paused, error, checksumCRC32, preconditionFailed } = result;
      // Then no parts are left to go on with.
      const isOver = success || manuallyCanceled || preconditionFailed;
      transferJournal.updateTransfer(transferId, {
        status: success ? 'completed' : manuallyCanceled ? 'canceled' : 'failed',
        transferredBytes: success ? size : 0,
        completedAt: completedAt(),
        error: success ? undefined : error,
        checksum: checksumCRC32,
        checksumVerified: success && checksumCRC32 !== undefined,
        resumable: !isOver && (isResumable || paused === true),
        ...(preconditionFailed && { preconditionFailed }),
      });
      return result;
    } catch (error) {
      transferJournal.updateTransfer(transferId, {
        status: 'failed',
        error: messageOf(error) || 'Upload failed',
        completedAt: completedAt(),
        resumable: isResumable,
      });
      throw error;
    }
  });
}
