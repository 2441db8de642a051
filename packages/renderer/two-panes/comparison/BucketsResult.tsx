/*
 * Sums up a comparison of two bucket places, lists the paths that differ, and offers to select the
 * changes of either side. It changes no object itself: a button puts the changed keys into the
 * selection of its pane, and the copy between the panes starts from there. A result that is not
 * safe to apply is still shown, but its buttons stay disabled.
 */
import type { PrefixComparison, PrefixRow } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, StatusBadge } from '../../ui/index.ts';
import { otherSide, type Side, type TwoPanes } from '../paneState.ts';
import { ChangeTable } from './ChangeTable.tsx';
import { changedKeys } from './reviewedChanges.ts';

interface Props {
  panes: TwoPanes;
  found: PrefixComparison;
}

/** What two places of buckets differ in. What the user chooses of it is copied with the buttons between the panes. */
export function BucketsResult({ panes, found }: Props) {
  const { rows, counts, left, right, safeToApply } = found;
  // A status missing from the counts adds 0. With 2 "left-newer" and 1 "different", the changed
  // paths come to 3.
  const count = (...statuses: PrefixRow['status'][]) =>
    formatCount(statuses.reduce((sum, status) => sum + (counts[status] ?? 0), 0));
  // Matches are left out of the table but not out of the number compared: five rows with one match
  // give "5 paths compared" and four lines.
  const differing = rows.filter(({ status }) => status !== 'match');
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        {safeToApply ? (
          <StatusBadge variant="success">{formatCount(rows.length)} paths compared</StatusBadge>
        ) : (
          <StatusBadge variant="warning">Result capped — review only</StatusBadge>
        )}
        <ul className="mr-auto flex flex-wrap gap-x-4 tabular-nums">
          <li>{count('left-only')} left only</li>
          <li>{count('right-only')} right only</li>
          <li>{count('left-newer', 'right-newer', 'different')} changed</li>
          <li className="text-muted">{count('match')} matching</li>
          <li className="text-muted">{pluralizeCount(left.pages + right.pages, 'LIST page')}</li>
        </ul>
        <SelectButton from="left" panes={panes} found={found} />
        <SelectButton from="right" panes={panes} found={found} />
      </div>
      {differing.length > 0 ? (
        <ChangeTable rows={differing} nameOf={({ relativeKey }) => relativeKey} />
      ) : (
        <p>Every compared path matches.</p>
      )}
      <p className="text-muted text-xs">
        Equal size and ETag is a metadata match, not a universal content checksum. Same-size objects without
        comparable ETags are never assumed identical.
      </p>
    </>
  );
}

/** Selects in a pane what its side has that the other lacks, has in an older state, or just has otherwise. */
function SelectButton({ from, panes, found }: Props & { from: Side }) {
  // Worked out on each render, as an empty list also disables the button.
  const keys = changedKeys(found, from);
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={!found.safeToApply || panes.isWorking || keys.length === 0}
      onClick={() => {
        // The set takes the place of what was selected in that pane and does not add to it.
        panes.select(from, new Set(keys));
        const message = `${formatCount(keys.length)} reviewed change(s) selected. Use Copy to apply them.`;
        panes.tell({ variant: 'success', message });
      }}
    >
      Select {from} → {otherSide[from]} changes
    </Button>
  );
}
