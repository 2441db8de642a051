/*
 * Provides the two messages that can take the place of the rows: one for a folder or bucket
 * without content, one for a filter without matches. Both fill the shared `EmptyState` and keep no
 * state of their own; their buttons call back to the parent, which creates, uploads or clears the
 * filter.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { FolderOpen, ListFilter } from 'lucide-react';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button } from '../../ui/index.ts';
import { EmptyState } from '../frame/EmptyState.tsx';

interface EmptyProps {
  bucketName: string;
  /** The folder's prefix; empty for the bucket's root. */
  currentPath: string;
  onCreateFolder: () => void;
  onUploadFiles: () => void;
  isUploadPending: boolean;
}

/** Stands in a folder that has nothing in it. */
export function EmptyFolder({
  bucketName,
  currentPath,
  onCreateFolder,
  onUploadFiles,
  isUploadPending,
}: EmptyProps) {
  // `currentPath` alone decides between the wording for a folder and that for the bucket. Names
  // pass through `visibleName` for display only.
  return (
    <EmptyState
      icon={<FolderOpen />}
      title={currentPath ? 'This folder is empty' : 'This bucket is empty'}
      description={
        currentPath
          ? `No files or folders found in '${visibleName(currentPath)}'.`
          : `Get started by creating a folder or uploading files to '${visibleName(bucketName)}'.`
      }
    >
      <Button onClick={onCreateFolder}>Create Folder</Button>
      <Button variant="outline" aria-disabled={isUploadPending} onClick={onUploadFiles}>
        Upload Files
      </Button>
    </EmptyState>
  );
}

interface NoMatchesProps {
  filterText: string;
  /**
   * Counts the entries before filtering, as those after it are 0 here.
   */
  loadedCount: number;
  isContinuous: boolean;
  hasMore: boolean;
  onClear: () => void;
}

/** Stands where the filter lets nothing through. */
export function NoMatches({ filterText, loadedCount, isContinuous, hasMore, onClear }: NoMatchesProps) {
  // The text keeps to what the filter has seen. With pages and 50 entries it reads "matched 0 of
  // 50 objects on this page"; a growing list speaks of "loaded objects". The hint at Load more
  // appears only if the list grows and has more to come, since the footer for pages has no such
  // button.
  return (
    <EmptyState
      icon={<ListFilter />}
      title="No matches"
      description={
        <>
          Filter <code className="font-mono text-code">{filterText}</code> matched 0 of{' '}
          {formatCount(loadedCount)} {isContinuous ? 'loaded objects' : 'objects on this page'}.
          {hasMore && isContinuous && ' More objects are not loaded yet — use Load more or Load all below.'}{' '}
          Try adjusting it or clear it to see all.
        </>
      }
    >
      <Button variant="outline" onClick={onClear}>
        Clear filter
      </Button>
    </EmptyState>
  );
}
