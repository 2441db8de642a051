/*
 * Asks whether files and folders may be deleted, and deletes them on agreement. The items are
 * split into keys and prefixes to ask whether some objects are still being moved; a reason that
 * comes back is shown and disables the confirm button. The deletion itself reports its outcome, so
 * the dialog only needs to know whether everything is gone.
 */
import { useSingleFlight } from '../../requests/index.ts';
import { ConfirmDialog } from '../../ui/index.ts';
import { HiddenItems, type ToolDialogProps, ToolItems } from '../../window/index.ts';
import { DeletionConsequences } from './DeletionConsequences.tsx';
import { countDeletionItems, type DeletionItem } from './deletionItems.ts';
import { UnfinishedWork, useUnfinishedWork } from './UnfinishedWork.tsx';
import { useDeletion } from './useDeletion.ts';

interface DeleteConfirmationDialogProps
  extends Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath' | 'openTool'> {
  /** All of one folder. */
  items: readonly DeletionItem[];
  /** How many are selected as well, but hidden by the filter: these stay. */
  hiddenCount?: number;
  /**
   * Called only when every item is gone, after the dialog was told to close.
   */
  onGone: () => void;
}

/** Names files and folders, and deletes them when the user agrees. */
export function DeleteConfirmationDialog({
  isOpen,
  onOpenChange,
  bucketName,
  currentPath,
  items,
  hiddenCount,
  openTool,
  onGone,
}: DeleteConfirmationDialogProps) {
  const remove = useDeletion();
  // The dialog closes after a failure too, since `remove` has by then shown what stayed and
  // answers false instead of throwing.
  const { run: confirm, isPending } = useSingleFlight(async () => {
    const areGone = await remove(bucketName, items);
    onOpenChange(false);
    if (areGone) onGone();
  });
  // `Object.groupBy` leaves out a group without members, hence the empty defaults.
  const { folders = [], files = [] } = Object.groupBy(items, ({ isFolder }) =>
    isFolder ? 'folders' : 'files',
  );
  // The order of the two groups decides which name gets which keys.
  const [prefixes, keys] = [folders, files].map((group) => group.map(({ key }) => key));
  // Not asked while the dialog is closed or while the deletion runs.
  const obstacle = useUnfinishedWork(bucketName, { keys: keys!, prefixes: prefixes! }, isOpen && !isPending);
  const hasFolder = items.some(({ isFolder }) => isFolder);
  // One item gives "Delete this folder?" or "Delete this file?"; several are counted by kind,
  // files first.
  const what = items.length > 1 ? countDeletionItems(items) : hasFolder ? 'this folder' : 'this file';
  return (
    <ConfirmDialog
      open={isOpen}
      title={`Delete ${what}?`}
      description={
        <DeletionConsequences
          bucketName={bucketName}
          items={items}
          onTimeTravel={() => openTool('time-travel', { bucketName, currentPath, items: [] })}
        />
      }
      confirmLabel="Delete"
      pendingLabel="Deleting..."
      onOpenChange={onOpenChange}
      onConfirm={confirm}
      isPending={isPending}
      confirmDisabled={obstacle !== undefined}
    >
      {obstacle && <UnfinishedWork reason={obstacle} onLeave={() => onOpenChange(false)} />}
      <ToolItems label="To be deleted" bucketName={bucketName} items={items} />
      <HiddenItems count={hiddenCount} />
    </ConfirmDialog>
  );
}
