/*
 * Sums up by group the uploads that the panel's own list leaves out, with a button that closes the
 * panel and opens the upload list. It draws nothing when no such upload falls under the chosen
 * filter.
 */
import { formatCount } from '../../text/formatNumbers.ts';
import { Button } from '../../ui/index.ts';
import { transfersPanelStore } from '../transfersPanelStore.ts';
import { openUploadList } from '../upload-list/uploadListStore.ts';
import type { OtherUploads } from './feed/listedUploads.ts';
import type { TransferFilter } from './transferTables.ts';

/** Tells of the uploads that only the upload list shows, as they are too many here, and leads there. */
export function OtherUploadsLine({ uploads, filter }: { uploads: OtherUploads; filter: TransferFilter }) {
  const { active, attention, paused, done, canceled } = uploads;
  // Canceled uploads are part of done, so they are taken off it to be named apart: done 10 with
  // canceled 3 gives "7 finished · 3 cancelled". Both parts appear under the 'done' filter.
  const kinds: [TransferFilter, number, string][] = [
    ['active', active, 'uploading'],
    ['attention', attention, 'failed'],
    ['paused', paused, 'paused'],
    ['done', done - canceled, 'finished'],
    ['done', canceled, 'cancelled'],
  ];
  const parts = kinds
    .filter(([group, count]) => count > 0 && (filter === 'all' || filter === group))
    .map(([, count, word]) => `${formatCount(count)} ${word}`);
  if (parts.length === 0) return null;
  const show = () => {
    transfersPanelStore.getState().setOpen(false);
    openUploadList();
  };
  return (
    <div className="flex items-center gap-3 border-line border-b px-5 py-2">
      <p className="min-w-0 flex-1 text-muted tabular-nums">
        <span className="font-medium text-ink">More in the upload list:</span> {parts.join(' · ')}
      </p>
      <Button variant="outline" size="sm" aria-label="Open upload list" onClick={show}>
        Open
      </Button>
    </div>
  );
}
