/*
 * Turns jobs that move a folder within a bucket into rows of the transfers list, one for each job
 * and in the same order. The status picks label, group and buttons from a table, and the job's
 * counters give the amounts and the note.
 */
import type { PrefixMoveCounters, PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { betweenPlaces, type Standing, s3Uri, type TransferRow } from './transferRow.ts';

const waiting = { group: 'paused', actions: ['resume', 'discard'] } as const;

const standings: Record<PrefixMoveJob['status'], Standing> = {
  running: { statusLabel: 'Moving', group: 'active', actions: ['pause'] },
  paused: { statusLabel: 'Paused', ...waiting },
  interrupted: { statusLabel: 'Interrupted', ...waiting },
  'completed-with-errors': {
    statusLabel: 'Completed with errors',
    group: 'attention',
    actions: ['retry-failures', 'discard'],
  },
  failed: { statusLabel: 'Failed', group: 'attention', actions: ['resume', 'discard'] },
  completed: { statusLabel: 'Completed', group: 'done', actions: [] },
};

/** The moves of whole folders within a bucket. */
export function prefixMoveTransferRows(jobs: readonly PrefixMoveJob[]): TransferRow[] {
  // The order of the spreads matters: goesOn comes after the table and replaces the label alone.
  // An interrupted job that goes on reads "Waiting" but stays in the group paused with resume and
  // discard.
  return jobs.map((job) => {
    const { id, status, bucketName: bucket, counters } = job;
    // What is done is no longer told as a part of what was counted before.
    const hasTotals = job.estimateExact && !status.startsWith('completed');
    // The prefix test for the totals covers "completed" and "completed-with-errors" alike. Without
    // totals transferPercent has nothing to divide by and gives undefined.
    return {
      id: `move:${id}`,
      sourceId: id,
      kind: 'rename',
      ...betweenPlaces('Move', s3Uri(bucket, job.sourcePrefix), s3Uri(bucket, job.destinationPrefix)),
      detail: job.currentKey,
      status,
      ...(standings[status] ?? { statusLabel: status, group: 'done', actions: [] }),
      ...(job.goesOn && { statusLabel: 'Waiting' }),
      transferredBytes: counters.bytesMoved,
      totalBytes: hasTotals ? job.estimatedBytes : undefined,
      objectsDone: counters.processed,
      objectsTotal: hasTotals ? job.estimatedObjects : undefined,
      error: job.error,
      failures: job.failures,
      failedCount: counters.failed,
      note: counters.processed > 0 ? verification(counters) : undefined,
      discardOutcome:
        'No objects are deleted. Those that have moved stay moved; the rest stay in the old folder.',
      updatedAt: job.updatedAt,
      bucket,
    };
  });
}

function verification(counters: PrefixMoveCounters): string {
  const { deleted, verifiedChecksum, verifiedEtag, verifiedSize, skipped, failed } = counters;
  // Both ways count as one figure: 1 by checksum and 2 by ETag read "3 checksum/ETag-verified".
  const verified = verifiedChecksum + verifiedEtag;
  // A count of zero leaves false in the list, which the filter drops. The first part is a text
  // even for zero, so the note is never empty.
  return [
    `${formatCount(deleted)} moved`,
    verified > 0 && `${formatCount(verified)} checksum/ETag-verified`,
    verifiedSize > 0 && `${formatCount(verifiedSize)} size-verified`,
    skipped > 0 && `${formatCount(skipped)} needed no move`,
    failed > 0 && `${formatCount(failed)} left in place`,
  ]
    .filter(Boolean)
    .join(' · ');
}
