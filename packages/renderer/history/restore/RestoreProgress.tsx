/*
 * Shows a running restore as a count and a bar, with a disabled button where the result will have
 * its own.
 */
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, DialogBody, FramedDialogFooter, Progress, Spinner } from '../../ui/index.ts';
import type { RunProgress } from './useRestoreRun.ts';

/** How far a restore is. */
export function RestoreProgress({ done, total }: RunProgress) {
  // Without keys the share is 0, as dividing by zero would give NaN. 2 of 3 gives 67, and a count
  // beyond the total stays at 100.
  const share = total > 0 ? Math.min(100, Math.round((100 * done) / total)) : 0;
  return (
    <>
      <DialogBody className="flex flex-col gap-4">
        <p className="flex items-center gap-2 tabular-nums">
          <Spinner />
          Restoring {formatCount(done)}/{formatCount(total)}…
        </p>
        <Progress
          aria-label={`Restore progress: ${formatCount(done)} of ${formatCount(total)}`}
          value={share}
        />
      </DialogBody>
      <FramedDialogFooter>
        <Button disabled>Done</Button>
      </FramedDialogFooter>
    </>
  );
}
