/*
 * Draws the panel's body: filters and the clear button, the line about uploads listed elsewhere,
 * an error if there is one, then the rows or a message in their place. The chosen filter is state
 * of this component, so a new mount starts at 'all' again. Rows come before any message, and
 * loading comes before the messages about an empty list.
 */
import { useState } from 'react';
import { Alert, Button, PageState } from '../../ui/index.ts';
import type { TransfersSummary } from '../transfersPanelStore.ts';
import type { TransferFeed } from './feed/useTransferFeed.ts';
import { OtherUploadsLine } from './OtherUploadsLine.tsx';
import type { TransferAction, TransferRow } from './rows/transferRow.ts';
import { TransferFilters } from './TransferFilters.tsx';
import { TransferRows } from './TransferRows.tsx';
import type { TransferFilter } from './transferTables.ts';

interface TransferListProps extends Omit<TransferFeed, 'refresh'> {
  counts: TransfersSummary;
  busyId: string | undefined;
  onAction: (row: TransferRow, action: TransferAction) => void;
  onClearFinished: () => void;
}

/** All transfers, or those of one group. */
export function TransferList(props: TransferListProps) {
  const { items, otherUploads, counts, rates, error, loaded, busyId, onAction, onClearFinished } = props;
  const [filter, setFilter] = useState<TransferFilter>('all');
  const shown = filter === 'all' ? items : items.filter(({ group }) => group === filter);
  // What has failed and offers nothing to do would otherwise stay.
  const canClear =
    counts.done > 0 || items.some(({ group, actions }) => group === 'attention' && actions.length === 0);
  // otherUploads is looked up by group, so 'all' is ruled out first. When the line above already
  // tells of uploads in this group, the message says "No other transfers", as a plain "No
  // transfers" would contradict it.
  const areElsewhere = filter !== 'all' && otherUploads[filter] > 0;
  // An error is drawn above the rows and does not replace them. With an error and no items nothing
  // follows the alert, because "No transfers yet." would pass a failed read off as an empty list.
  return (
    <>
      <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1 border-line border-b px-3 pb-3">
        <TransferFilters counts={counts} filter={filter} onChange={setFilter} />
        <Button variant="ghost" size="sm" disabled={!canClear} onClick={onClearFinished}>
          Clear finished
        </Button>
      </div>
      <OtherUploadsLine uploads={otherUploads} filter={filter} />
      {error && (
        <Alert variant="destructive" className="m-3 mb-0">
          {error}
        </Alert>
      )}
      {shown.length > 0 ? (
        <TransferRows rows={shown} rates={rates} busyId={busyId} onAction={onAction} />
      ) : !loaded ? (
        <PageState variant="loading" title="Loading transfers…" className="flex-1" />
      ) : items.length > 0 ? (
        <PageState
          variant="filtered-empty"
          title={`No ${areElsewhere ? 'other ' : ''}transfers match this filter.`}
          className="flex-1"
        />
      ) : error ? null : (
        <PageState
          variant="empty"
          title="No transfers yet."
          description="Uploads, downloads, ZIP and folder downloads, folder moves, cross-bucket transfers and Glacier restores appear here."
          className="flex-1"
        />
      )}
    </>
  );
}
