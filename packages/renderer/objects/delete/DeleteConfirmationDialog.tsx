import { File, Folder } from 'lucide-react';
import { useRef } from 'react';
import { formatCount } from '../../formatNumbers.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { ConfirmDialog, ExactName, useVirtualRows } from '../../ui/index.ts';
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
  hiddenCount = 0,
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
      <div className="min-w-0 rounded-md border border-line bg-canvas">
        <p className="wrap-anywhere border-line border-b px-3 py-2 text-muted">
          <ExactName
            name={`${bucketName}/${folderOfItems(items)}`}
            className="block max-h-15 overflow-y-auto"
          />
        </p>
        <Names items={items} />
      </div>
      {hiddenCount > 0 && (
        <p className="text-muted text-sm">
          {hiddenCount === 1
            ? '1 more selected item is hidden by the filter and stays.'
            : `${formatCount(hiddenCount)} more selected items are hidden by the filter and stay.`}
        </p>
      )}
    </ConfirmDialog>
  );
}

function folderOfItems([first]: readonly DeletionItem[]): string {
  return first ? first.key.slice(0, first.key.length - first.displayName.length) : '';
}

/** Any number of names, of which only those in sight are drawn. A single one shows whole, however long it is. */
function Names({ items }: { items: readonly DeletionItem[] }) {
  const scrollRef = useRef<HTMLDivElement>(null);
  const listRef = useRef<HTMLUListElement>(null);
  const rows = useVirtualRows({
    count: items.length,
    estimatedRowHeight: 28,
    enabled: true,
    scrollRef,
    listRef,
  });
  const isSingle = items.length === 1;
  return (
    <div ref={scrollRef} className="max-h-56 overflow-auto py-1.5">
      <ul
        ref={listRef}
        aria-label="To be deleted"
        className={isSingle ? 'wrap-anywhere' : 'w-max min-w-full'}
        style={{ paddingTop: rows.paddingTop, paddingBottom: rows.paddingBottom }}
      >
        {items.slice(rows.start, rows.end).map(({ key, displayName, isFolder }) => (
          <li key={key} className="flex gap-2 px-3 py-1">
            {isFolder ? <Folder aria-hidden className={icon} /> : <File aria-hidden className={icon} />}
            <ExactName name={displayName} {...(!isSingle && { className: 'whitespace-pre' })} />
          </li>
        ))}
      </ul>
    </div>
  );
}

const icon = 'mt-0.5 size-4 shrink-0 text-muted';
