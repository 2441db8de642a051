import { Upload } from 'lucide-react';
import { useRef } from 'react';
import { useStore } from 'zustand';
import { Button } from '../../ui/index.ts';
import { UploadPanel } from './UploadPanel.tsx';
import { UploadCounts, UploadsProgress } from './UploadTotals.tsx';
import { openUploadList, uploadListStore, uploadRows } from './uploadListStore.ts';
import { type NavigateToUpload, useUploadActions } from './useUploadActions.tsx';
import { useUploadEvents } from './useUploadEvents.ts';

interface UploadProgressListProps {
  selectedBucketName: string | undefined;
  /** The prefix that the object browser shows; empty for the bucket's root. */
  currentS3Path: string;
  currentRegion: string;
  onNavigateToUpload: NavigateToUpload;
}

/**
 * The uploads of this window, at its lower edge. The list has a place of its own there, so that it covers nothing, and
 * leaves the keyboard where it is when it opens by itself.
 */
export function UploadProgressList({
  selectedBucketName,
  currentS3Path,
  currentRegion,
  onNavigateToUpload,
}: UploadProgressListProps) {
  const shown = { bucketName: selectedBucketName, path: currentS3Path, region: currentRegion };
  useUploadEvents(shown);
  const { actions, question } = useUploadActions(shown, onNavigateToUpload);
  const isOpen = useStore(uploadListStore, (state) => state.isOpen);
  const box = useRef<HTMLDivElement>(null);

  /** The button that was pressed goes with its half of the list: the keyboard goes on in the other. */
  const keepFocus = () => box.current?.focus();
  const close = (isDismissed: boolean) => {
    keepFocus();
    uploadListStore.setState({ isOpen: false, isDismissed });
  };
  return (
    <div ref={box} tabIndex={-1} data-slot="upload-list" className="shrink-0 outline-none">
      {isOpen ? (
        <UploadPanel actions={actions} onMinimize={() => close(false)} onClose={() => close(true)} />
      ) : (
        <OpenButton
          onOpen={() => {
            keepFocus();
            openUploadList();
          }}
        />
      )}
      {question}
    </div>
  );
}

/** The closed list still tells how far the uploads are. */
function OpenButton({ onOpen }: { onOpen: () => void }) {
  const view = useStore(uploadRows.view);
  if (view.current.length + view.earlier.length === 0 && !view.isPreparing) return null;
  return (
    <div className="flex items-center justify-end gap-3 pb-1.5">
      {view.active > 0 && <UploadsProgress view={view} className="h-1 w-32" />}
      <Button variant="ghost" size="sm" aria-label="Open upload progress" onClick={onOpen}>
        <Upload aria-hidden />
        Uploads
        <UploadCounts view={view} />
      </Button>
    </div>
  );
}
