/*
 * Draws the outcome of comparing a folder with a place in a bucket: badges on how far it can be
 * relied on, the two addresses, the numbers of both plans and the changes themselves. The numbers
 * come from planNumbers, run once per plan and kept until another comparison is passed in. Nothing
 * is transferred or deleted here: the buttons hand a verification or the chosen mode to the
 * caller's callbacks. A capped inventory is still drawn for reading, with its buttons disabled.
 */
import type { FolderComparison, SyncMode } from '@corvane/bridge/two-panes/localSync.ts';
import { useMemo } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, ItemName, StatusBadge } from '../../ui/index.ts';
import type { TwoPanes } from '../paneState.ts';
import { addressOf } from '../places.ts';
import { FolderChanges } from './FolderChanges.tsx';
import { planNumbers } from './planNumbers.ts';

interface Props {
  panes: TwoPanes;
  /**
   * The memo of the plan numbers hangs on this object's identity, so changing it in place would
   * leave old numbers on the screen.
   */
  found: FolderComparison;
  /** Something runs already. */
  isBusy: boolean;
  onVerify: () => void;
  onApply: (mode: SyncMode) => void;
}

/** What a folder and a place in a bucket differ in, and what each of the two plans would do about it. */
export function FolderResult({ panes, found, isBusy, onVerify, onApply }: Props) {
  // A verified comparison shows its badge instead of the verify button, so the two never stand
  // side by side.
  const { rows, safeToApply, checksumsVerified, local } = found;
  // Shuts all three buttons: while something runs, and also for a capped inventory, since a plan
  // made from part of the files could misjudge what is missing on the other side.
  const isOff = isBusy || !safeToApply;
  // Each selection in a pane draws this anew, and there may be 20,000 paths.
  const [update, mirror] = useMemo(
    () => [planNumbers(found, 'update'), planNumbers(found, 'mirror')],
    [found],
  );
  // Each plan's button also needs something to do. An update with 0 copies and 7 skips stays
  // disabled, while a mirror with 0 copies and 3 deletions is enabled, because 0 + 3 is not 0.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        {safeToApply ? (
          <StatusBadge variant="success">{formatCount(rows.length)} paths reviewed</StatusBadge>
        ) : (
          <StatusBadge variant="warning">Inventory capped — narrow the folder</StatusBadge>
        )}
        {checksumsVerified && <StatusBadge variant="success">SHA-256 verified</StatusBadge>}
        {local.skippedSymlinks > 0 && (
          <StatusBadge variant="warning">
            {formatCount(local.skippedSymlinks)} symbolic link(s) excluded.
          </StatusBadge>
        )}
        <p className="flex min-w-40 flex-1 gap-1.5 *:min-w-0">
          <ItemName name={addressOf(panes.left)} />
          <span className="shrink-0 text-muted">→</span>
          <ItemName name={addressOf(panes.right)} />
        </p>
        {!checksumsVerified && (
          <Button variant="outline" size="sm" disabled={isOff} onClick={onVerify}>
            Verify content checksums
          </Button>
        )}
      </div>
      <div className="grid grid-cols-[repeat(3,auto)_1fr] items-center gap-x-8 gap-y-2 tabular-nums">
        <Figure count={update.copies} text="update copies" />
        <Figure count={update.overwrites} text="overwritten" colour="text-warning" />
        <Figure count={update.skips} text="preserved" />
        <Button
          size="sm"
          className="justify-self-end"
          disabled={isOff || update.copies === 0}
          onClick={() => onApply('update')}
        >
          Apply update
        </Button>
        <Figure count={mirror.copies} text="mirror copies" />
        <Figure count={mirror.overwrites} text="overwritten" colour="text-warning" />
        <Figure count={mirror.deletions} text="mirror deletions" colour="text-danger" />
        <Button
          variant="destructive"
          size="sm"
          className="justify-self-end"
          disabled={isOff || mirror.copies + mirror.deletions === 0}
          onClick={() => onApply('mirror')}
        >
          Mirror target
        </Button>
      </div>
      <FolderChanges found={found} />
      <p className="text-muted text-xs">
        Update preserves target-only, target-newer and ambiguous conflicts. Mirror makes the left pane
        authoritative and can overwrite or delete target data. Plans expire in 15 minutes.
      </p>
    </>
  );
}

/**
 * The warning colour shows for a count above zero; a zero is muted whatever colour was passed.
 * Without a colour, a positive count takes the surrounding text colour.
 */
function Figure({ count, text, colour = '' }: { count: number; text: string; colour?: string }) {
  return (
    <span className={count > 0 ? colour : 'text-muted'}>
      <strong className="font-semibold">{formatCount(count)}</strong> {text}
    </span>
  );
}
