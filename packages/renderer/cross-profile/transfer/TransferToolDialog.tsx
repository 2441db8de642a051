/*
 * Adapts the props that a tool's dialog gets from the window to the transfer dialog, once for a
 * transfer and once for a migration.
 */
import type { ToolDialogProps } from '../../window/index.ts';
import { CrossProfileTransferDialog, crossProfileTransferTabs } from './CrossProfileTransferDialog.tsx';

/** Transfers the chosen objects, or the shown folder. */
export function TransferToolDialog(props: ToolDialogProps) {
  // The tab is matched against the known names; an unknown or missing one becomes undefined, and
  // the dialog then falls back to its first tab.
  const { isOpen, onOpenChange, bucketName, currentPath, items, hiddenCount, tab } = props;
  return (
    <CrossProfileTransferDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      sourceBucket={bucketName}
      sourcePrefix={currentPath}
      initialKeys={items.map(({ key }) => key)}
      hiddenCount={hiddenCount}
      initialTab={crossProfileTransferTabs.find((one) => one === tab)}
    />
  );
}

/** Migrates the whole bucket. */
export function MigrationToolDialog({ isOpen, onOpenChange, bucketName }: ToolDialogProps) {
  // Passes neither folder, chosen items nor hidden count, since a migration is not limited to
  // them.
  return (
    <CrossProfileTransferDialog
      open={isOpen}
      onOpenChange={onOpenChange}
      sourceBucket={bucketName}
      initialOperation="migrate-bucket"
    />
  );
}
