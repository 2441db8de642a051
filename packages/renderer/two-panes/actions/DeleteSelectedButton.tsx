/*
 * Offers to delete the selection of one pane, and renders nothing for a local pane or an empty
 * selection. A click passes the review of costs, then a question, and only a yes to that hands the
 * deletion to `panes.work`.
 */
import { Trash2 } from 'lucide-react';
import { askToConfirm, IconButton } from '../../ui/index.ts';
import { type Notice, otherSide, type Side, selectedItems, type TwoPanes } from '../paneState.ts';
import { useReviewed } from '../useReviewed.ts';
import { deletionQuestion, reviewOfDeletion } from './deletionReview.ts';
import { useDeleteSelection } from './useDeleteSelection.ts';

/** Deletes what is selected in a pane of a bucket. */
export function DeleteSelectedButton({ panes, side }: { panes: TwoPanes; side: Side }) {
  const pane = panes[side];
  const other = panes[otherSide[side]];
  const { run } = useReviewed(panes);
  const deleteSelection = useDeleteSelection();
  if (pane.kind !== 's3' || pane.selected.size === 0) return null;

  // Taken at render, so the review, the question and the deletion of one click all speak of the
  // same items.
  const items = selectedItems(pane);
  const deleteAll = async (): Promise<Notice> => {
    const end = await deleteSelection(pane.bucket, items);
    // Reached after a partial failure too, because `deleteSelection` answers with a notice for
    // failed requests and does not throw.
    panes.refresh(side);
    // Both panes may show the same bucket; the other would otherwise go on listing what is gone.
    if (other.kind === 's3' && other.bucket === pane.bucket) panes.refresh(otherSide[side]);
    return end;
  };
  const ask = () =>
    run({
      review: reviewOfDeletion(pane, items),
      changes: true,
      async run() {
        if (await askToConfirm(deletionQuestion(pane, items))) await panes.work(deleteAll);
      },
    });
  return (
    <IconButton
      label={`Delete selected items from ${side} pane`}
      title="Delete selected"
      compact
      disabled={panes.isWorking}
      onClick={ask}
    >
      <Trash2 aria-hidden />
    </IconButton>
  );
}
