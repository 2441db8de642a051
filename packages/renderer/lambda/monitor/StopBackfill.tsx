import { Button } from '../../ui/index.ts';
import type { useBackfill } from './useBackfill.ts';

interface Props extends Pick<ReturnType<typeof useBackfill>, 'stop' | 'stopped'> {
  backfillId: string;
}

/** Stops a backfill, which takes until the calls that are under way have ended. */
export function StopBackfill({ backfillId, stop, stopped }: Props) {
  return (
    <Button
      variant="outline"
      loading={stop.isPending || stopped === backfillId}
      loadingText="Stopping…"
      onClick={() => stop.run(backfillId)}
    >
      Stop
    </Button>
  );
}
