/*
 * Turns a press of a transfer row's button into a call on the global `api`. `transferRequests` is
 * looked up by the row's kind and then by the action, and useTransferActions asserts that it finds
 * an entry, so a button should only be offered where one stands here. Retrying goes another way:
 * `retryReview` states the cost to be accepted, and `retryTransfer` then sends the request, whose
 * promise can stay open for the whole transfer.
 */
import { isWebAddress } from '@corvane/bridge/transfers/shownAddress.ts';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { uploadRows } from '../upload-list/uploadListStore.ts';
import { s3Uri, type TransferAction, type TransferKind, type TransferRow } from './rows/transferRow.ts';

type SendRequest = (row: TransferRow) => Promise<unknown>;
/**
 * Partial, as the kinds differ in what they support: a restore has no request at all, and looking
 * up a missing action gives undefined.
 */
type RequestsOfKind = Partial<Record<TransferAction, SendRequest>>;

const multiDownload: RequestsOfKind = {
  pause: ({ sourceId }) => api.multiDownloadHalt(sourceId),
  resume: ({ sourceId }) => api.multiDownloadResume(sourceId),
  discard: ({ sourceId }) => api.multiDownloadDiscard(sourceId),
};

/**
 * The assertions only quiet the compiler. A row without bucket, key or owner would send undefined,
 * so pass upload rows that carry all three.
 */
const addressOf = ({ bucket, key, owner }: TransferRow) => ({
  bucketName: bucket!,
  s3Key: key!,
  owner: owner!,
});
const cancelUpload = (row: TransferRow) => api.cancelUpload(addressOf(row));

/** Throws away what has been sent of an upload that does not run: nobody else tells the upload list of it. */
async function discardUpload(row: TransferRow) {
  const answer = await cancelUpload(row);
  const { localPath: filePath = '' } = row;
  // The list hears of it only after a successful answer, so that a refused discard leaves its line
  // as it was. `manuallyCanceled` marks the end as cancelled rather than failed.
  if (answer.success) uploadRows.end({ ...addressOf(row), filePath, success: false, manuallyCanceled: true });
  return answer;
}

/** What the buttons ask of the main process, which answers at once. */
export const transferRequests: Record<TransferKind, RequestsOfKind> = {
  upload: { cancel: cancelUpload, discard: discardUpload },
  // What has been received is thrown away.
  download: { cancel: ({ sourceId }) => api.transferHaltDownload(sourceId) },
  'zip-download': multiDownload,
  'folder-download': multiDownload,
  rename: {
    pause: ({ sourceId }) => api.prefixMoveHalt(sourceId),
    // A failed folder move has nothing to resume as a whole, so its failures are tried again; any
    // other status goes on with the move.
    resume: ({ sourceId, status }) =>
      status === 'failed' ? api.prefixMoveRetryFailures(sourceId) : api.prefixMoveResume(sourceId),
    'retry-failures': ({ sourceId }) => api.prefixMoveRetryFailures(sourceId),
    discard: ({ sourceId }) => api.prefixMoveDiscard(sourceId),
  },
  'cross-bucket': {
    pause: ({ sourceId }) => api.crossProfileTransferPause(sourceId),
    resume: ({ sourceId }) => api.crossProfileTransferResume(sourceId),
    cancel: ({ sourceId }) => api.crossProfileTransferCancel(sourceId),
    'retry-failures': ({ sourceId }) => api.crossProfileTransferRetryFailures(sourceId),
  },
  restore: {},
};

/** What trying the transfer of a single object again costs, for the user to accept. */
export function retryReview(row: TransferRow): BillableOperationRequest {
  const { kind, bucket, key, totalBytes } = row;
  return {
    operation: kind === 'upload' ? 's3-upload' : 's3-download',
    resource: s3Uri(bucket!, key),
    usage: { objectCount: 1, bytes: totalBytes },
    details: describeRetry(row),
  };
}

function describeRetry({ kind, localPath = '' }: TransferRow): string[] {
  if (kind === 'download')
    return ['Resumes from the partial file with a byte-range request when the object is unchanged.'];
  // The `localPath` of an upload can hold a web address instead of a file path, and then the
  // source's own server is named in the details.
  if (isWebAddress(localPath))
    return [
      `Source: ${localPath}`,
      'Retries this upload from the web. What is still here of an unchanged source is not fetched again.',
      'The source server can also impose its own transfer charges outside AWS.',
    ];
  return [
    'Retries this upload from the local file; a persisted multipart upload continues where it stopped.',
  ];
}

/** Tries it again, and answers when the transfer has ended. */
export function retryTransfer(row: TransferRow): Promise<unknown> {
  const { kind, bucket, key, localPath } = row;
  // Whatever is not an upload goes out as a download, as in `retryReview`.
  return kind === 'upload'
    ? api.retryFileUpload({ ...addressOf(row), filePath: localPath! })
    : api.downloadObject({ bucketName: bucket!, key: key!, destPath: localPath });
}
