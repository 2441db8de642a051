import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { getUploadKey } from '../cancelledUploads.ts';
import { isOfFile } from '../transfer-journal/transferHistory.ts';
import { createTransferId } from '../transfer-journal/transferId.ts';
import type { OverseenDetails } from '../upload-worker/messages.ts';
import type { FileUpload, FileUploads, WriteOptions } from './fileUploads.ts';
import type { UploadServices } from './uploadServices.ts';
import { begunUpload, statusOfEnd } from './uploadTransfer.ts';
import { checkBucketHasWebsiteHosting } from './websiteHosting.ts';

/** What a caller decides about an upload and its entry in the list of transfers. */
export interface TransferOverride
  extends Omit<WriteOptions, 'hasWebsiteHosting'>,
    Pick<OverseenDetails, 'decidedOn'> {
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
  const uploadKey = getUploadKey(owner.endpoint, bucketName, s3Key);
  // Taken now, as somebody else may be signed in when it is needed.
  const client = clients.getClient(region);

  /** The entry that an earlier run has left. A new one beside it would offer the same upload twice. */
  const findUnfinished = () =>
    transferJournal
      .listTransfers()
      .find((entry) => entry.resumable && isOfFile(entry, { bucketName, s3Key, filePath: localPath }, owner));

  return files.upload(upload, async ({ size, earlier, start }) => {
    const unfinished = findUnfinished();
    const transferId = id ?? unfinished?.id ?? createTransferId('upload', bucketName, s3Key);
    const onlyIfFree = unfinished?.onlyIfFree || files.onlyIfFree.has(uploadKey);
    const ifNoneMatch = onlyIfFree ? '*' : earlier?.ifNoneMatch;
    const isResumable = resumable ?? earlier !== undefined;
    transferJournal.recordTransfer({
      ...begunUpload(upload),
      id: transferId,
      localPath,
      transferredBytes: 0,
      totalBytes: size,
      resumable: isResumable,
      ...(editInPlace && { origin: 'edit-in-place', editSessionId: editInPlace.sessionId }),
    });
    const completedAt = () => new Date().toISOString();
    try {
      const hasWebsiteHosting = !options.preserve && (await checkBucketHasWebsiteHosting(client, bucketName));
      const result = await start({
        ifMatch: earlier?.ifMatch,
        ifNoneMatch,
        ...options,
        hasWebsiteHosting,
      });
      const { success, manuallyCanceled, paused, error, checksumCRC32, preconditionFailed } = result;
      // When the upload is over, no parts are left to go on with.
      const isOver = success || manuallyCanceled || preconditionFailed;
      // Whoever tries again after a refusal wants to replace the object.
      if (success || preconditionFailed) files.onlyIfFree.delete(uploadKey);
      else if (onlyIfFree) files.onlyIfFree.add(uploadKey);
      transferJournal.updateTransfer(transferId, {
        status: statusOfEnd(result),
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
