/*
 * Draws the standing of a profile as a badge, with a spinner before the label while something
 * moves.
 */
import { Spinner, StatusBadge } from '../../ui/index.ts';
import type { standingOf } from './standingOf.ts';

/** How a profile stands. */
export function SyncStatusBadge({ label, variant }: ReturnType<typeof standingOf>) {
  // standingOf gives "info" only to a sync or pull that isn't waiting, so the variant alone
  // decides on the spinner.
  const isActive = variant === 'info';
  return (
    <StatusBadge variant={variant} icon={!isActive && variant !== 'neutral'}>
      {isActive && <Spinner className="mr-1.5 inline size-3" />}
      {label}
    </StatusBadge>
  );
}
