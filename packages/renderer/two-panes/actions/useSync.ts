/*
 * Applies one mode of a folder comparison's plan and holds the progress of the run under way. A
 * call passes through the review, for a mirror also through a question, and then through
 * panes.work to sync, which sends the plan's id and mode. How the request ends decides whether the
 * comparison is cleared, replaced by a list of failures or left in place.
 */
import type {
  FolderComparison,
  SyncMode,
  SyncOutcome,
  SyncProgress,
} from '@corvane/bridge/two-panes/localSync.ts';
import { useEffect, useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { listingsOf } from '../../objects/index.ts';
import { useChange } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { askToConfirm } from '../../ui/index.ts';
import { localAndBucket } from '../comparison/folderPair.ts';
import { planNumbers } from '../comparison/planNumbers.ts';
import type { Comparison } from '../comparison/useComparison.ts';
import type { TwoPanes } from '../paneState.ts';
import { useReviewed } from '../useReviewed.ts';
import { mirrorQuestion, reviewOfSync } from './syncReview.ts';

/** Runs what the user has reviewed of a folder and a place in a bucket. */
export function useSync(panes: TwoPanes, { show }: Comparison) {
  const [progress, setProgress] = useState<SyncProgress>();
  // News counts only for the plan already held here; news that comes after progress was cleared is
  // dropped, since there is no plan id to match.
  useEffect(
    () =>
      api.onLocalS3SyncProgress((news) => setProgress((now) => (now?.planId === news.planId ? news : now))),
    [],
  );
  const [, { bucket }] = localAndBucket(panes);
  const execute = useChange({
    request: (plan: { planId: string; mode: SyncMode }) =>
      api.tier4ExecuteLocalS3Sync({ ...plan, confirm: true }),
    reason: 'Sync completed with failures',
    touches: () => listingsOf(bucket),
  });
  const { run } = useReviewed(panes);

  const sync = async ({ planId }: FolderComparison, mode: SyncMode, total: number) => {
    // Set before the request goes out, or the first news would find no plan to match.
    setProgress({ planId, done: 0, total });
    try {
      const { copied, deleted, skipped } = await execute({ planId, mode });
      show(undefined);
      const [copies, deletions, kept] = [copied, deleted, skipped].map(formatCount);
      // The right pane is the target in both directions, so the notice leads there.
      return {
        variant: 'success' as const,
        message: `Sync complete: ${copies} copied, ${deletions} deleted, ${kept} preserved.`,
        result: panes.right,
      };
    } catch (error) {
      // A reply with failures replaces the comparison by them, a reply without them leaves it to
      // be applied again, and an error without a reply clears it because the outcome is unknown.
      const reply: Partial<SyncOutcome> | undefined =
        error instanceof RequestFailure ? error.reply : undefined;
      // The plan is used up, unless it was refused as a whole.
      if (reply?.failures) show({ of: 'sync', ...(reply as SyncOutcome) });
      else if (!reply) show(undefined);
      throw error;
    } finally {
      setProgress(undefined);
      // Refreshed after a failure too, as some files may already have been copied or deleted.
      panes.refresh('left');
      panes.refresh('right');
    }
  };

  return {
    progress,
    apply: (found: FolderComparison, mode: SyncMode) => {
      const numbers = planNumbers(found, mode);
      return run({
        review: reviewOfSync(panes, mode, numbers),
        changes: true,
        async run() {
          if (mode === 'mirror' && !(await askToConfirm(mirrorQuestion(panes, found, numbers)))) return;
          // Skipped files don't count towards the total: 2 copies and 1 deletion make 3.
          await panes.work(() => sync(found, mode, numbers.copies + numbers.deletions));
        },
      });
    },
  };
}
