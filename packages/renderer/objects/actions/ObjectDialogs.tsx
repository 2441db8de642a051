/*
 * Turns the description of an open dialog into the matching component. The kind decides which
 * further fields exist, so a dialog cannot be described without what it needs. Whether it is open
 * is kept apart from what it shows, and results go back to the owner through callbacks.
 */
import { CreateFolderDialog } from '../dialogs/CreateFolderDialog.tsx';
import { DeleteConfirmationDialog } from '../dialogs/DeleteConfirmationDialog.tsx';
import { GatedPresignedUrlDialog } from '../dialogs/GatedPresignedUrlDialog.tsx';
import { ItemPreviewModal } from '../dialogs/ItemPreviewModal.tsx';
import { RenameObjectDialog } from '../dialogs/RenameObjectDialog.tsx';
import type { DeletionItem } from './deletionItems.ts';

/** A dialog of the object browser, with what it was opened for. */
export type ObjectDialog =
  | { kind: 'preview'; key: string; requestedAt: number }
  | { kind: 'link'; key: string }
  | { kind: 'rename'; key: string; size: number | undefined }
  | { kind: 'folder' }
  | { kind: 'delete'; items: readonly DeletionItem[]; hiddenCount: number };

interface ObjectDialogsProps {
  dialog: ObjectDialog;
  /**
   * Separate from dialog, which still has to be given when this is false.
   */
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  bucketName: string;
  currentPath: string;
  /**
   * Receives the items the dialog was opened with, not whatever is selected at the time of
   * confirming.
   */
  onDelete: (items: readonly DeletionItem[]) => void;
  onRenamed: (key: string, newKey: string) => void;
  isDeleting: boolean;
}

/** Shows the one that is open. */
export function ObjectDialogs({
  dialog,
  currentPath,
  onDelete,
  onRenamed,
  isDeleting,
  ...common
}: ObjectDialogsProps) {
  // Covers the five kinds. What the dialogs share, namely isOpen, onOpenChange and bucketName,
  // reaches them through common.
  switch (dialog.kind) {
    case 'preview':
      return <ItemPreviewModal {...common} objectKey={dialog.key} requestedAt={dialog.requestedAt} />;
    case 'link':
      return <GatedPresignedUrlDialog {...common} objectKey={dialog.key} />;
    case 'rename':
      return (
        <RenameObjectDialog {...common} objectKey={dialog.key} size={dialog.size} onRenamed={onRenamed} />
      );
    case 'folder':
      return <CreateFolderDialog {...common} currentPath={currentPath} />;
    case 'delete':
      // The items shown and the items handed to onDelete are the same array, so what the user
      // confirms is what gets passed on.
      return (
        <DeleteConfirmationDialog
          {...common}
          items={dialog.items}
          hiddenCount={dialog.hiddenCount}
          onConfirm={() => onDelete(dialog.items)}
          isPending={isDeleting}
        />
      );
  }
}
