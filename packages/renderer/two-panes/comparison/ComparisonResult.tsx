/*
 * Chooses the one view that fits the state of the comparison: a running sync, the differences of
 * buckets or of a folder, or the failures of a sync. Progress goes before a finding, so a plan
 * cannot be applied again from here while it runs.
 */
import { FailedSync } from '../actions/FailedSync.tsx';
import { SyncRunning } from '../actions/SyncRunning.tsx';
import { useSync } from '../actions/useSync.ts';
import type { TwoPanes } from '../paneState.ts';
import { BucketsResult } from './BucketsResult.tsx';
import { FolderResult } from './FolderResult.tsx';
import type { Comparison } from './useComparison.ts';

interface Props {
  panes: TwoPanes;
  comparison: Comparison;
}

/** What was found, and what can be done about it. */
export function ComparisonResult({ panes, comparison }: Props) {
  const { finding, isComparing, verify } = comparison;
  // Called before the early return, because React needs the same hooks on every render.
  const { progress, apply } = useSync(panes, comparison);
  // Progress alone is enough to keep the section, even if there is no finding any more.
  if (!progress && !finding) return null;
  return (
    <section aria-label="Comparison" className="flex flex-col gap-3 rounded-md border border-line p-3">
      {progress ? (
        <SyncRunning progress={progress} tell={panes.tell} />
      ) : (
        <>
          {finding?.of === 'buckets' && <BucketsResult panes={panes} found={finding} />}
          {finding?.of === 'folder' && (
            <FolderResult
              panes={panes}
              found={finding}
              isBusy={isComparing || panes.isWorking}
              onVerify={() => verify(finding)}
              onApply={(mode) => apply(finding, mode)}
            />
          )}
          {finding?.of === 'sync' && <FailedSync outcome={finding} comparison={comparison} />}
        </>
      )}
    </section>
  );
}
