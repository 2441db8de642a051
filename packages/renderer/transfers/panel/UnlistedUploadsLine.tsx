/*
 * Turns two counts into one line of text, with a button that swaps the panel for the upload list.
 */
import { formatCount } from '../../formatNumbers.ts';
import { Button } from '../../ui/index.ts';
import { transfersPanelStore } from '../transfersPanelStore.ts';
import { openUploadList } from '../upload-list/uploadListStore.ts';
import type { UnlistedUploads } from './feed/unlistedUploads.ts';

/** Tells of the uploads that the upload list shows and this panel does not, and leads there. */
export function UnlistedUploadsLine({ running, waiting }: UnlistedUploads) {
  // A count of 0 becomes false and is filtered out below, so 3 running and 0 waiting read "3
  // uploading", with no stray separator.
  const parts = [
    running > 0 && `${formatCount(running)} uploading`,
    waiting > 0 && `${formatCount(waiting)} paused or interrupted`,
  ];
  const show = () => {
    // Opening the upload list does not go through this store, so the panel has to be closed here.
    transfersPanelStore.getState().setOpen(false);
    openUploadList();
  };
  return (
    <div className="flex items-center gap-3 border-line border-b px-5 py-2">
      <p className="min-w-0 flex-1 text-muted tabular-nums">
        <span className="font-medium text-ink">Upload list:</span> {parts.filter(Boolean).join(' · ')}
      </p>
      <Button variant="outline" size="sm" aria-label="Open upload list" onClick={show}>
        Open
      </Button>
    </div>
  );
}
