/*
 * Joins two panes, each an S3 or a local place, into one working area with a row of actions above
 * and a line of messages below. The states of both panes and the members of `work` are merged into
 * one `panes` object; the comparison, the transfer buttons and the panes themselves all get it, so
 * that a selection or a refresh asked for by side reaches the right pane. The buttons between the
 * panes appear only when both are S3; any other pair is pointed to the comparison instead. The
 * list of saved workspaces is held here and replaced by what each save returns.
 */
import { GitCompareArrows, Save } from 'lucide-react';
import { useState } from 'react';
import { Button, StatusBadge, ToolDialogBody } from '../ui/index.ts';
import { TransferButtons } from './actions/TransferButtons.tsx';
import { ComparisonResult } from './comparison/ComparisonResult.tsx';
import { useComparison } from './comparison/useComparison.ts';
import type { TwoPanes } from './paneState.ts';
import { PaneBrowser } from './panes/PaneBrowser.tsx';
import { useBuckets } from './panes/useBuckets.ts';
import { usePane } from './panes/usePane.ts';
import { hasLocation, s3Place } from './places.ts';
import { useOpenPlace } from './useOpenPlace.ts';
import type { useWork } from './useWork.ts';
import { loadTwoPaneWorkspaces, saveTwoPaneWorkspace } from './workspaces/savedWorkspaces.ts';
import { WorkspacePicker } from './workspaces/WorkspacePicker.tsx';

interface Props {
  bucketName: string;
  work: ReturnType<typeof useWork>;
}

/** The two panes, with what can be done between them. */
export function TwoPaneBrowser({ bucketName, work: { notice, ...work } }: Props) {
  // Only the left pane gets the bucket that the dialog was opened with. The right one begins as an
  // S3 place with an empty bucket name, for the user to choose.
  const left = usePane('left', s3Place(bucketName));
  const right = usePane('right', s3Place(''));
  const both = { left, right };
  const buckets = useBuckets();
  const openPlace = useOpenPlace();
  // The loader is handed over uncalled, so React runs it for the first render only and not again
  // at each later one.
  const [workspaces, setWorkspaces] = useState(loadTwoPaneWorkspaces);
  // `work` is spread last and brings `isWorking`, `tell` and `work`. `notice` was taken out of it
  // in the parameters, so the receivers of `panes` do not get it.
  const panes: TwoPanes = {
    left: left.state,
    right: right.state,
    select: (side, keys) => both[side].select(keys),
    refresh: (side) => both[side].refresh(),
    ...work,
  };
  const comparison = useComparison(panes);
  const { isComparing, compare } = comparison;
  // One pane without a place is enough to disable both comparing and saving, as each of these
  // needs a pair.
  const isIncomplete = !hasLocation(left.state) || !hasLocation(right.state);

  return (
    <>
      <div className="flex shrink-0 flex-wrap items-center gap-2 px-5 py-3">
        <Button disabled={isIncomplete || isComparing || work.isWorking} onClick={compare}>
          <GitCompareArrows aria-hidden className={isComparing ? 'animate-pulse' : undefined} />
          {isComparing ? 'Comparing…' : 'Dry-run compare'}
        </Button>
        <Button
          variant="outline"
          disabled={isIncomplete || work.isWorking}
          onClick={() => {
            // The saver answers with the new list. Setting it as state makes the picker appear
            // right after the first save, without reading the storage again.
            setWorkspaces(saveTwoPaneWorkspace(left.state, right.state));
            work.tell({ variant: 'success', message: 'Workspace saved on this device.' });
          }}
        >
          <Save aria-hidden />
          Save workspace
        </Button>
        {workspaces.length > 0 && (
          <WorkspacePicker
            workspaces={workspaces}
            onOpen={(workspace) => {
              // A workspace is a pair of places, so both panes have to move; one alone would leave
              // a combination that nobody saved.
              left.goTo(workspace.left);
              right.goTo(workspace.right);
            }}
          />
        )}
        <p className="ml-auto text-muted text-xs">Copy is verified before move cleanup</p>
      </div>
      <ToolDialogBody className="flex flex-col gap-3 py-0">
        <ComparisonResult panes={panes} comparison={comparison} />
        <div className="flex min-h-60 flex-1 gap-3">
          <PaneBrowser pane={left} panes={panes} buckets={buckets} />
          <div className="flex w-28 shrink-0 flex-col items-center justify-center gap-2">
            {left.state.kind === 's3' && right.state.kind === 's3' ? (
              <TransferButtons panes={panes} comparison={comparison} />
            ) : (
              <div className="grid gap-2 text-center text-xs">
                {left.state.kind !== right.state.kind && <p className="font-medium">Source → Target</p>}
                <p className="text-muted">Compare first, then choose Update or Mirror above.</p>
              </div>
            )}
            {work.isWorking && <StatusBadge variant="info">Working…</StatusBadge>}
          </div>
          <PaneBrowser pane={right} panes={panes} buckets={buckets} />
        </div>
      </ToolDialogBody>
      <div aria-live="polite" className="flex min-h-9 shrink-0 items-center gap-2 px-5 py-1.5">
        {notice && <StatusBadge variant={notice.variant}>{notice.message}</StatusBadge>}
        {/* A bucket's folder is open in its pane. */}
        {notice?.result?.kind === 'local' && (
          <Button variant="outline" size="sm" onClick={() => openPlace(notice.result!)}>
            Open folder
          </Button>
        )}
      </div>
    </>
  );
}
