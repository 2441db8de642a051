import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import { useEffect, useEffectEvent } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { connectionKey } from '../../connections/index.ts';
import { type ToastRequest, useToast } from '../../ui/index.ts';
import { openTransfersPanel, showFolder } from '../../window/index.ts';
import {
  endOfDownload,
  endOfMove,
  endOfTransfers,
  type JobEnd,
  placeOfTransfers,
} from './describeJobEnds.ts';

/** In milliseconds: the user may be busy elsewhere in the window. */
const lasting = 30_000;

/** Says when a long job has ended, wherever the user is by then, and leads to its result or to what has failed. */
export function useJobEnds(): void {
  const { push } = useToast();
  const tell = useEffectEvent((end: JobEnd | undefined, result: NonNullable<ToastRequest['action']>) => {
    const toFailures = { label: 'Open Transfers', onClick: openTransfersPanel };
    if (end) push({ ...end, action: end.variant === 'success' ? result : toFailures, duration: lasting });
  });
  const showDownload = useEffectEvent(async ({ id }: MultiDownloadJob) => {
    try {
      await answerOf(api.multiDownloadShow(id));
    } catch (error) {
      push({ variant: 'error', title: 'Could not show the download', message: messageOf(error, '') });
    }
  });

  useEffect(() => {
    const downloads = watchRuns<MultiDownloadJob>(({ status }) =>
      ['queued', 'running', 'packaging'].includes(status),
    );
    const followDownload = (job: MultiDownloadJob) => {
      if (!downloads.hasEnded(job)) return;
      const label = job.output === 'zip' ? 'Show in folder' : 'Open folder';
      tell(endOfDownload(job), { label, onClick: () => void showDownload(job) });
    };
    api.onMultiDownloadProgress(followDownload);

    const moves = watchRuns<{ id: string; status: string }>(({ status }) => status === 'running');
    const endMoves = api.onPrefixMoveProgress((job) => {
      if (!moves.hasEnded(job)) return;
      const reachedBy = { connection: connectionKey() };
      const folder = { bucket: job.bucketName, prefix: job.destinationPrefix, reachedBy };
      tell(endOfMove(job), { label: 'Show folder', onClick: () => showFolder(folder) });
    });

    const transfers = watchRuns<CrossProfileTransferJob>(({ status }) => isActiveJobState(status));
    /** Those that a sync has begun: its own end is told elsewhere. */
    const ofSyncs = new Set<string>();
    /** Those that wait for others on the same way, as the user may have begun one for each of many folders. */
    let ended: CrossProfileTransferJob[] = [];
    const endTransfers = api.onCrossProfileTransferProgress((job) => {
      if (!transfers.hasEnded(job) || ofSyncs.delete(job.id)) return;
      const isBeside = (other: CrossProfileTransferJob) => wayOf(other) === wayOf(job);
      ended.push(job);
      if (transfers.running().some((other) => isBeside(other) && !ofSyncs.has(other.id))) return;
      const together = ended.filter(isBeside);
      ended = ended.filter((other) => !isBeside(other));
      const folder = placeOfTransfers(together);
      tell(endOfTransfers(together), { label: 'Show folder', onClick: () => showFolder(folder) });
    });
    const endSyncs = api.onCrossProfileSyncProgress(({ childTransferJobIds }) => {
      for (const id of childTransferJobIds) ofSyncs.add(id);
    });

    return () => {
      api.offMultiDownloadProgress(followDownload);
      endMoves();
      endTransfers();
      endSyncs();
    };
  }, []);
}

/** Follows jobs by their news. Those that did not run before tell nothing new. */
function watchRuns<Job extends { id: string }>(isRunning: (job: Job) => boolean) {
  const running = new Map<string, Job>();
  return {
    running: () => [...running.values()],
    /** Whether the job ran until now. */
    hasEnded(job: Job): boolean {
      if (!isRunning(job)) return running.delete(job.id);
      running.set(job.id, job);
      return false;
    },
  };
}

const wayOf = ({ operation, source, destination }: CrossProfileTransferJob) =>
  JSON.stringify([operation, source.accountId, source.bucket, destination.accountId, destination.bucket]);
