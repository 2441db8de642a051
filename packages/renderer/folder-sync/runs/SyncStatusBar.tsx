/*
 * Draws a strip with the joint progress of the running syncs, and on request a list of their
 * files. The totals and the files come in as props; only whether the list is open is kept here.
 * Canceling goes straight to `api`, for all syncs or for one file, and the strip changes when new
 * props arrive.
 */
import type { GlobalSyncProgress, QueuedFile } from '@corvane/bridge/folder-sync/events.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Check, Circle, FolderSync, Minus, RefreshCw, X } from 'lucide-react';
import { useState } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, IconButton, ItemName, mergeClassNames, Progress } from '../../ui/index.ts';
import { formatSyncBytes } from '../formatSyncBytes.ts';

/**
 * SyncStatusHost passes a total only while fewer files are completed than there are in all, so
 * `totalFiles` is above zero and the percentage below can be divided by it.
 */
interface Props {
  total: GlobalSyncProgress;
  files: readonly QueuedFile[];
}

/** How far all running syncs are together. */
export function SyncStatusBar({ total, files }: Props) {
  // A speed of 0 means that none is known, as totalUnderWay gives while any pull runs, and the
  // rate is then left out.
  const { completedFiles, totalFiles, transferredBytes, totalBytes, bytesPerSecond } = total;
  const [isOpen, setOpen] = useState(false);
  const isActive = ({ status }: QueuedFile) => status === 'active';
  // What can be stopped comes first.
  const inOrder = files.toSorted((one, other) => Number(isActive(other)) - Number(isActive(one)));
  // Serves both the visible line and the progress bar's spoken value, so that the two agree: 1 of
  // 4 files is told in words, while the bar stands at 25.
  const count = `${formatCount(completedFiles)} of ${formatCount(totalFiles)} files`;
  // The sorted list is a copy, since the props are read-only, and the sort is stable: files that
  // aren't active keep their order in the queue. A row's key joins profile, action and path,
  // because one path can occur in several profiles.
  return (
    <section
      aria-label="Folder sync"
      className="mb-2 shrink-0 animate-fade-in overflow-hidden rounded-lg border border-line bg-surface shadow-sheet"
    >
      <div className="flex h-9 items-center gap-2 pr-1 pl-4">
        <FolderSync aria-hidden className="size-4 shrink-0 text-muted" />
        {/* The numbers change each second, which nobody wants to be told. */}
        <span role="status" className="sr-only">
          Syncing folders
        </span>
        <p className="min-w-0 flex-1 truncate text-xs tabular-nums">
          Syncing {count}{' '}
          <span className="text-muted">
            ({formatSyncBytes(transferredBytes)} / {formatSyncBytes(totalBytes)})
            {bytesPerSecond > 0 && ` — ${formatSyncBytes(bytesPerSecond)}/s`}
          </span>
        </p>
        {files.length > 0 && (
          <Button variant="ghost" size="sm" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            {isOpen ? 'Collapse' : 'Expand'}
          </Button>
        )}
        <Button variant="ghost" size="sm" onClick={() => void api.folderSyncCancelAllSyncs()}>
          Cancel all
        </Button>
      </div>
      <Progress
        aria-label="Folder sync progress"
        aria-valuetext={count}
        value={(completedFiles / totalFiles) * 100}
        className="h-0.5 rounded-none"
      />
      {isOpen && (
        <ul aria-label="Files in sync" className="max-h-40 overflow-y-auto py-1">
          {inOrder.map((file) => (
            <QueuedFileRow key={`${file.profileId} ${file.action} ${file.filePath}`} file={file} />
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * Every status of a queued file needs an entry, as QueuedFileRow takes the icon, label and tone
 * from it without a fallback.
 */
const marks = {
  queued: { Icon: Circle, label: 'Waiting', tone: 'text-muted' },
  active: { Icon: RefreshCw, label: 'Running', tone: 'animate-spin text-accent' },
  done: { Icon: Check, label: 'Done', tone: 'text-success' },
  error: { Icon: X, label: 'Failed', tone: 'text-danger' },
  cancelled: { Icon: Minus, label: 'Canceled', tone: 'text-muted' },
};

/**
 * A delete moves no bytes, so the word stands in place of the size. Only an active file has a
 * cancel button; its label names the file, which tells the buttons of several rows apart for a
 * screen reader.
 */
function QueuedFileRow({ file: { profileId, filePath, size, action, status } }: { file: QueuedFile }) {
  const { Icon, label, tone } = marks[status];
  return (
    <li className="flex h-7 items-center gap-2 px-4 text-xs">
      <Icon role="img" aria-label={label} className={mergeClassNames('size-3.5 shrink-0', tone)} />
      <span className="min-w-0 flex-1">
        <ItemName name={filePath} />
      </span>
      <span className="shrink-0 text-muted tabular-nums">
        {action === 'delete' ? 'delete' : formatSyncBytes(size)}
      </span>
      {status === 'active' && (
        <IconButton
          compact
          label={`Cancel sync for ${visibleName(filePath)}`}
          onClick={() => void api.folderSyncCancelFile(profileId, filePath)}
        >
          <X />
        </IconButton>
      )}
    </li>
  );
}
