/*
 * Shows the progress of a running sync and lets the user stop it by its plan id. The numbers come
 * from outside through `progress`; the only state here is whether a stop has been asked for.
 */
import type { SyncProgress } from '@corvane/bridge/two-panes/localSync.ts';
import { useState } from 'react';
import { answerOf } from '../../answers/answerOf.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { Button, Progress } from '../../ui/index.ts';
import { failureNotice, type TwoPanes } from '../paneState.ts';

interface Props extends Pick<TwoPanes, 'tell'> {
  progress: SyncProgress;
}

/** How far a sync is, and a way to end it. */
export function SyncRunning({ progress, tell }: Props) {
  // Byte counts may be absent and then count as 0, which hides the sizes and lets the bar go by
  // files: 3 of 12 gives 25. With bytes known, 512 of 2048 gives 25 as well, whatever the number
  // of files.
  const { planId, done, total, transferredBytes = 0, totalBytes = 0 } = progress;
  const [isStopping, setStopping] = useState(false);
  const stop = async () => {
    // Stays set after a successful request, so the button keeps its "Stopping…". Only a failed
    // request sets it back, for another try.
    setStopping(true);
    try {
      await answerOf(api.tier4StopLocalS3Sync({ planId }), 'The sync could not be stopped.');
    } catch (error) {
      setStopping(false);
      tell(failureNotice(error));
    }
  };
  return (
    <div className="flex items-center gap-4">
      <div className="grid flex-1 gap-1.5">
        <p className="tabular-nums">
          Syncing: {formatCount(done)} of {formatCount(total)}
          {totalBytes > 0 && (
            <span className="text-muted">
              {' · '}
              {formatObjectSize(transferredBytes)} of {formatObjectSize(totalBytes)}
            </span>
          )}
        </p>
        <Progress
          aria-label="Sync progress"
          value={100 * (totalBytes > 0 ? transferredBytes / totalBytes : done / total)}
        />
      </div>
      <Button variant="outline" size="sm" loading={isStopping} loadingText="Stopping…" onClick={stop}>
        Stop
      </Button>
    </div>
  );
}
