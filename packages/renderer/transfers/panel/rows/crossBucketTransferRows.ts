import type {
  CrossProfileJobState,
  CrossProfileTransferJob,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { formatCount } from '../../../formatNumbers.ts';
import { betweenPlaces, type Standing, s3Uri, type TransferRow } from './transferRow.ts';

const running = { group: 'active', actions: ['pause', 'cancel'] } as const;
const ending = { group: 'active', actions: [] } as const;
const waiting = { group: 'paused', actions: ['resume', 'cancel'] } as const;
const incomplete = { group: 'attention', actions: ['retry-failures'] } as const;
const finished = { group: 'done', actions: [] } as const;

const standings: Record<CrossProfileJobState, Omit<Standing, 'statusLabel'>> = {
  queued: running,
  preflighting: running,
  running,
  pausing: ending,
  canceling: ending,
  paused: waiting,
  interrupted: waiting,
  'completed-with-errors': incomplete,
  failed: incomplete,
  completed: finished,
  canceled: finished,
};

const verbs = { copy: 'Copy', move: 'Move', 'migrate-bucket': 'Migrate' };

/** The copies and moves between two saved profiles. */
export function crossBucketTransferRows(
  jobs: readonly (CrossProfileTransferJob & { totalBytes?: unknown })[],
): TransferRow[] {
  return jobs.map((job) => {
    const { id, status, source, destination, failedObjects } = job;
    const from = s3Uri(source.bucket, source.prefix);
    const to = s3Uri(destination.bucket, destination.prefix);
    const failures = failedObjects > 0 ? `${formatCount(failedObjects)} object(s) failed` : undefined;
    return {
      id: `cross:${id}`,
      sourceId: id,
      kind: 'cross-bucket',
      ...betweenPlaces(verbs[job.operation] ?? 'Copy', from, to),
      detail: job.currentKey,
      status,
      statusLabel: status.charAt(0).toUpperCase() + status.slice(1).replaceAll('-', ' '),
      ...(standings[status] ?? finished),
      transferredBytes: job.transferredBytes,
      totalBytes: Number(job.totalBytes) || undefined,
      objectsDone: job.processedObjects,
      objectsTotal: job.totalObjects,
      error: job.error || failures,
      updatedAt: job.updatedAt,
    };
  });
}
