import { useSingleFlight } from '../../requests/index.ts';
import { ConfirmDialog } from '../../ui/index.ts';
import { HiddenItems, ToolItems } from '../../window/index.ts';
import { countDeletionItems, type DeletionItem } from './deletionItems.ts';
import { useDeletion } from './useDeletion.ts';

interface DeleteConfirmationDialogProps {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  bucketName: string;
  /** All of one folder. */
  items: readonly DeletionItem[];
  /** How many are selected as well, but hidden by the filter: these stay. */
  hiddenCount?: number;
  onGone: () => void;
}

/** Names files and folders, and deletes them when the user agrees. */
export function DeleteConfirmationDialog({
  isOpen,
  onOpenChange,
  bucketName,
  items,
  hiddenCount,
  onGone,
}: DeleteConfirmationDialogProps) {
  const remove = useDeletion();
  const { run: confirm, isPending } = useSingleFlight(async () => {
    const areGone = await remove(bucketName, items);
    onOpenChange(false);
    if (areGone) onGone();
  });
  const hasFolder = items.some(({ isFolder }) => isFolder);
  const what = items.length > 1 ? countDeletionItems(items) : hasFolder ? 'this folder' : 'this file';
  return (
    <ConfirmDialog
      open={isOpen}
      title={`Delete ${what}?`}
      description={
        <>
          {hasFolder && 'A folder is deleted with everything in it. '}
          This cannot be undone, unless the bucket has versioning: then earlier versions stay in it.
        </>
      }
      confirmLabel="Delete"
      pendingLabel="Deleting..."
      onOpenChange={onOpenChange}
      onConfirm={confirm}
      isPending={isPending}
    >
      <ToolItems label="To be deleted" bucketName={bucketName} items={items} />
      <HiddenItems count={hiddenCount} />
    </ConfirmDialog>
  );
}
