/*
 * Turns the selection of one pane into transfer jobs and starts them one after another under the
 * active saved account. The returned function refuses equal places, gathers the selection into a
 * transfer, has it reviewed, asks once more before a move, and then starts the jobs within
 * panes.work. If both panes were compared as buckets, the state found at the destination goes
 * along with the chosen files.
 */
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { savedAccountsStore } from '../../connections/index.ts';
import { useChange } from '../../requests/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { askToConfirm } from '../../ui/index.ts';
import { reviewedDestination } from '../comparison/reviewedChanges.ts';
import type { Comparison } from '../comparison/useComparison.ts';
import { type Notice, otherSide, type Side, selectedItems, type TwoPanes } from '../paneState.ts';
import { isOnePlace } from '../places.ts';
import { useReviewed } from '../useReviewed.ts';
import { moveQuestion, reviewOfTransfer, type Transfer } from './transferReview.ts';

/** Copies or moves what is selected in one pane to the place that the other shows, by jobs that go on by themselves. */
export function useTransfer(panes: TwoPanes, { finding }: Comparison) {
  const { run } = useReviewed(panes);
  const startJob = useChange({
    request: (job: CrossProfileTransferRequest) => api.crossProfileTransferStart(job),
    reason: 'The durable transfer job could not be started',
  });

  const start = async (from: Side, transfer: Transfer, accountId: string): Promise<Notice> => {
    const { operation } = transfer;
    // Counts the jobs that were accepted, which decides how a later failure is told.
    let started = 0;
    try {
      for (const job of jobsOf(transfer, accountId)) {
        await startJob(job);
        started++;
      }
    } catch (error) {
      // With nothing started the error goes on to the caller. After that it becomes a notice with
      // the count, as the jobs already started are not taken back: if the second of two fails, it
      // says that 1 was started. The selection stays in both cases.
      if (started === 0) throw error;
      const message = `Started ${pluralizeCount(started, 'durable job')}, then stopped: ${messageOf(error, 'Unknown error')}. Started jobs remain visible in Transfer Center.`;
      return { variant: 'danger', message };
    }
    // Otherwise it looks as if nothing had begun, and is easily begun again.
    panes.select(from, new Set());
    const jobs = pluralizeCount(started, `durable ${operation} job`);
    const message = `Started ${jobs} in Transfer Center. You can pause, close the app, and resume later.`;
    return { variant: 'success', message, lasts: 6000 };
  };

  return async (from: Side, operation: Transfer['operation']) => {
    if (isOnePlace(panes))
      return panes.tell({ variant: 'danger', message: `Cannot ${operation} items to the same location.` });
    const [source, destination] = [panes[from], panes[otherSide[from]]];
    const items = selectedItems(source);
    // The transfer is put together before the review, so the review, the question and the jobs all
    // speak of the same items.
    const transfer: Transfer = {
      operation,
      source,
      destination,
      ...items,
      reviewed:
        finding?.of === 'buckets'
          ? reviewedDestination(finding, from, new Set(items.files), destination)
          : undefined,
    };
    await run({
      review: reviewOfTransfer(transfer),
      changes: true,
      async run() {
        // Declining ends here, before any job is started.
        if (operation === 'move' && !(await askToConfirm(moveQuestion(transfer)))) return;
        // Read after the review and the question, so the jobs run under the account that is active
        // at that moment, not the one active when the pane was drawn.
        const { activeAccountId } = savedAccountsStore.getState();
        if (!activeAccountId)
          throw new Error(
            'Save the active AWS profile before a bucket transfer. Durable pause, resume, and verified move cleanup require a saved profile.',
          );
        await panes.work(() => start(from, transfer, activeAccountId));
      },
    });
  };
}

/** One for all chosen files, and one for each folder. The account finds the Region of each bucket by itself. */
function jobsOf(
  { operation, source, destination, files, folders, reviewed }: Transfer,
  accountId: string,
): CrossProfileTransferRequest[] {
  const { bucket, prefix } = destination;
  const job = {
    operation,
    strategy: 'auto',
    source: { accountId, bucket: source.bucket, prefix: source.prefix },
    destination: { accountId, bucket, prefix },
    options: { conflictPolicy: 'overwrite', versionMode: 'current' },
  } as const;
  // Without chosen files there is no job with keys, as folders have jobs of their own. The part of
  // a folder's path below the source prefix is kept: folder "a/docs/" in source prefix "a/" goes
  // to "b/docs/" when the destination prefix is "b/".
  return [
    ...(files.length > 0
      ? [{ ...job, keys: files, options: { ...job.options, reviewedDestination: reviewed } }]
      : []),
    ...folders.map((folder) => ({
      ...job,
      source: { ...job.source, prefix: folder },
      destination: { ...job.destination, prefix: prefix + folder.slice(source.prefix.length) },
    })),
  ];
}
