import type { UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import type { TransferRecord } from '../transfer-journal/transferHistory.ts';
import type { FileUpload } from './fileUploads.ts';

/** What the list of transfers hears when an upload begins, or goes on. */
export function begunUpload({ bucketName, s3Key, region, owner }: FileUpload): Omit<TransferRecord, 'id'> {
  return {
    direction: 'upload',
    status: 'active',
    bucket: bucketName,
    key: s3Key,
    region,
    ...owner,
    completedAt: undefined,
    error: undefined,
  };
}

/** How an upload that has ended like this stands in the list of transfers. */
export function statusOfEnd({ success, manuallyCanceled, paused }: UploadResult): TransferRecord['status'] {
  if (success) return 'completed';
  if (manuallyCanceled) return 'canceled';
  return paused ? 'interrupted' : 'failed';
}
