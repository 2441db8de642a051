import type { SyncProgress } from '@corvane/bridge/two-panes/localSync.ts';
import { useState } from 'react';
import { answerOf } from '../../answerOf.ts';
import { formatCount } from '../../formatNumbers.ts';
import { messageOf } from '../../messageOf.ts';
import { Button, Progress } from '../../ui/index.ts';
import type { TwoPanes } from '../paneState.ts';

interface Props extends Pick<TwoPanes, 'tell'> {
  progress: SyncProgress;
}

/** How far a sync is, and a way to end it. */
export function SyncRunning({ progress: { planId, done, total }, tell }: Props) {
  const [isStopping, setStopping] = useState(false);
  const stop = async () => {
    setStopping(true);
    try {
      await answerOf(api.tier4StopLocalS3Sync({ planId }));
    } catch (error) {
      setStopping(false);
      tell({ variant: 'danger', message: messageOf(error, 'The sync could not be stopped.') });
    }
  };
  return (
    <div className="flex items-center gap-4">
      <div className="grid flex-1 gap-1.5">
        <p className="tabular-nums">
          {isStopping ? 'Finishing what is under way' : 'Syncing'}: {formatCount(done)} of{' '}
          {formatCount(total)}
        </p>
        <Progress aria-label="Sync progress" value={(100 * done) / Math.max(1, total)} />
      </div>
      <Button variant="outline" size="sm" loading={isStopping} loadingText="Stopping…" onClick={stop}>
        Stop
      </Button>
    </div>
  );
}
