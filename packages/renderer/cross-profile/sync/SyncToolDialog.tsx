/*
 * Opens the sync dialog with the window's bucket and path as its source, on the named tab, or on
 * "create" when the name is missing or unknown.
 */
import type { ToolDialogProps } from '../../window/index.ts';
import { CrossProfileSyncDialog, crossProfileSyncTabs } from './CrossProfileSyncDialog.tsx';

/** Keeps the shown folder and another place alike. */
export function SyncToolDialog({ isOpen, onOpenChange, bucketName, currentPath, tab }: ToolDialogProps) {
  return (
    <CrossProfileSyncDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      sourceBucket={bucketName}
      sourcePrefix={currentPath}
      initialTab={crossProfileSyncTabs.find((one) => one === tab) ?? 'create'}
    />
  );
}
