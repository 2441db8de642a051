/*
 * Turns jobs that download many objects into rows of the transfers list, one for each job and in
 * the same order. The status picks label, group and buttons from a table, while title, bytes and
 * note are worked out from the job. Nothing is kept between calls.
 */
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { type Standing, s3Uri, type TransferRow } from './transferRow.ts';

const running = { group: 'active', actions: ['pause'] } as const;
const waiting = { group: 'paused', actions: ['resume', 'discard'] } as const;

/**
 * The type asks for an entry for each known status. A status that comes without one still gets a
 * row: its raw word as the label, in the group done and without buttons.
 */
const standings: Record<MultiDownloadJob['status'], Standing> = {
  queued: { statusLabel: 'Queued', ...running },
  running: { statusLabel: 'Downloading', ...running },
  packaging: { statusLabel: 'Writing ZIP', ...running },
  paused: { statusLabel: 'Paused', ...waiting },
  interrupted: { statusLabel: 'Interrupted', ...waiting },
  failed: { statusLabel: 'Needs attention', group: 'attention', actions: ['resume', 'discard'] },
  completed: { statusLabel: 'Completed', group: 'done', actions: [] },
};

/** The downloads of many objects as one ZIP file or into one folder. */
export function multiDownloadTransferRows(jobs: readonly MultiDownloadJob[]): TransferRow[] {
  return jobs.map((job) => {
    const { id, status, output, bucketName: bucket, destination, totalBytes } = job;
    const isCompleted = status === 'completed';
    // While the ZIP is written the row follows packedBytes, so its figure can fall back from what
    // was transferred. A completed job shows totalBytes instead of either count.
    const bytesDone = status === 'packaging' ? job.packedBytes : job.transferredBytes;
    return {
      id: `mdl:${id}`,
      sourceId: id,
      kind: output === 'zip' ? 'zip-download' : 'folder-download',
      title: `${output === 'zip' ? 'ZIP' : 'Folder'} download from ${s3Uri(bucket)}`,
      detail: destination,
      status,
      ...(standings[status] ?? { statusLabel: status, group: 'done', actions: [] }),
      transferredBytes: isCompleted ? totalBytes : bytesDone,
      totalBytes,
      objectsDone: job.completedObjects,
      objectsTotal: job.objectCount,
      error: job.error,
      failures: job.failures,
      note: isCompleted ? verification(job) : 'Resumable — verified objects are kept',
      updatedAt: job.updatedAt,
      bucket,
      localPath: destination,
    };
  });
}

/**
 * With 1100 of 1200 this gives "1,100 of 1,200 objects MD5-verified; the rest size-verified".
 */
function verification({ md5VerifiedObjects, objectCount }: MultiDownloadJob): string {
  const verified = formatCount(md5VerifiedObjects);
  return `${verified} of ${formatCount(objectCount)} objects MD5-verified; the rest size-verified`;
}
