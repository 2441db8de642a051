import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Trash2 } from 'lucide-react';
import type { BillableOperationRequest } from '../../cost/index.ts';
import { formatCount, pluralizeCount } from '../../formatNumbers.ts';
import { objectUri } from '../../s3Addresses.ts';
import { askToConfirm, IconButton } from '../../ui/index.ts';
import type { Notice, PaneState, Side, TwoPanes } from '../paneState.ts';
import { addressOf, otherSide } from '../places.ts';
import { useReviewed } from '../useReviewed.ts';
import { DELETE_BATCH_SIZE, useDeleteSelection } from './useDeleteSelection.ts';

/** Deletes what is selected in a pane of a bucket. */
export function DeleteSelectedButton({ panes, side }: { panes: TwoPanes; side: Side }) {
  const pane = panes[side];
  const other = panes[otherSide[side]];
  const { run } = useReviewed(panes);
  const deleteSelection = useDeleteSelection();
  if (pane.kind !== 's3' || pane.selected.size === 0) return null;

  const keys = [...pane.selected];
  const folders = keys.filter((key) => key.endsWith('/'));
  const files = keys.filter((key) => !key.endsWith('/'));

  const deleteAll = async (): Promise<Notice> => {
    const outcome = await deleteSelection(pane.bucket, files, folders);
    panes.refresh(side);
    if (other.kind === 's3' && other.bucket === pane.bucket) panes.refresh(otherSide[side]);
    return describeOutcome(keys.length, outcome);
  };
  const ask = () =>
    run({
      review: reviewOfDeletion(pane, folders.length > 0),
      async run() {
        const isConfirmed = await askToConfirm({
          title: 'Delete selected items?',
          message:
            folders.length > 0
              ? `Delete ${keys.length} item${keys.length === 1 ? '' : 's'} (including folders and all their contents)?`
              : `Delete ${keys.length} file${keys.length === 1 ? '' : 's'}?`,
          // The other pane may have the same names, and reviewed changes are not listed in either.
          details: [...folders, ...files]
            .map((key) => visibleName(objectUri({ bucketName: pane.bucket, key })))
            .join('\n'),
          confirmLabel: 'Delete items',
        });
        if (isConfirmed) await panes.work(deleteAll);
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

function reviewOfDeletion(pane: PaneState, hasFolders: boolean): BillableOperationRequest {
  const { size } = pane.selected;
  return {
    operation: 's3-object-mutation',
    resource: addressOf(pane),
    usage: { requestCount: Math.ceil(size / DELETE_BATCH_SIZE) },
    permissions: ['s3:DeleteObject', ...(hasFolders ? ['s3:ListBucket'] : [])],
    details: [
      `Deletes ${formatCount(size)} selected item(s).`,
      hasFolders
        ? 'Folder deletion recursively lists and deletes every contained key.'
        : 'Versioned buckets create delete markers unless a version is explicitly targeted.',
    ],
  };
}

function describeOutcome(
  total: number,
  {
    failedItems,
    folderObjectsDeleted,
    firstError,
  }: Awaited<ReturnType<ReturnType<typeof useDeleteSelection>>>,
): Notice {
  if (failedItems === 0) {
    const inside =
      folderObjectsDeleted > 0 ? ` (${pluralizeCount(folderObjectsDeleted, 'object')} inside folders)` : '';
    return { variant: 'success', message: `Deleted ${pluralizeCount(total, 'item')}${inside}`, lasts: 3000 };
  }
  const deleted = total - failedItems;
  const lead = deleted === 0 ? 'Delete failed' : 'Delete partially failed';
  return {
    variant: 'danger',
    message: `${lead}: ${formatCount(deleted)} of ${pluralizeCount(total, 'item')} deleted, ${formatCount(failedItems)} failed. First error: ${firstError}`,
  };
}
