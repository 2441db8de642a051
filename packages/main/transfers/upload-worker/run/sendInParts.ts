/*
 * Uploads a file through uploadFileMultipart while the row keeps the recovery state. The row is
 * first marked as uploading or, without a state, abandoned; only then is its state read and handed
 * on. During the transfer the callbacks begin, open, write and remove that row, so it follows what
 * the multipart code reports.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import {
  MultipartPartsError,
  type MultipartTransferController,
  maybeThrottle,
  uploadFileMultipart,
} from '../../multipart/index.ts';
import type { UploadTask } from '../messages.ts';
import { objectParams } from './requestParams.ts';
import type { Sent } from './sendWhole.ts';
import type { UploadRow } from './uploadRow.ts';

interface LargeFile {
  client: S3Client;
  task: UploadTask;
  filePath: string;
  hasWebsiteAcl: boolean;
  row: UploadRow;
  controller: MultipartTransferController;
  onProgress(loaded: number, total: number): void;
  onOffline(): void;
  /** Bytes per second for each part. */
  getLimit(): number | undefined;
}

/** Sends a large file in parts, or those that are missing. */
export async function sendInParts(file: LargeFile): Promise<Sent> {
  const { client, task, row, hasWebsiteAcl, getLimit, ...transfer } = file;
  const { bucketName: bucket, s3Key: key, ifMatch, ifNoneMatch, isOnlyResumed, decidedOn } = task;
  // If the program dies now, it is to go on by itself, also after a pause.
  if (row.state) await row.write({ status: 'uploading' });
  else await row.abandon(() => client);
  const { state: existingState } = row;
  // isLastingRefusal counts this error as lasting. A task that may only resume thus neither starts
  // afresh here nor, through restartOnSourceMismatch, when the source differs.
  if (isOnlyResumed && !existingState)
    throw new MultipartPartsError('Nothing is left of the earlier upload.');
  // A saved part size wins over the task's, because parts already sent were cut to it.
  const { output, stateCleanupPending } = await uploadFileMultipart({
    ...transfer,
    client,
    bucket,
    key,
    partSize: existingState?.partSize ?? task.partSize,
    queueSize: task.queueSize,
    existingState,
    restartOnSourceMismatch: !isOnlyResumed,
    createParams: objectParams(task, hasWebsiteAcl),
    condition: { ifMatch, ifNoneMatch },
    expectedSourceMd5: decidedOn?.md5,
    // The limit is asked for at each call, so a change applies to the next body.
    transformBody: (body) => maybeThrottle(body, getLimit()),
    persistBeginning: () => row.begin(),
    onState: (state) => row.open(state),
    persistState: () => row.write({ status: 'uploading' }),
    clearState: () => row.remove(),
  });
  const warning = 'Upload committed, but local recovery-state cleanup is pending';
  // A failed cleanup does not fail the upload, as the object is already written.
  return { ...output, ...(stateCleanupPending && { warning }) };
}
