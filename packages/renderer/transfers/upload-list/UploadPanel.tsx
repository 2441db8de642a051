/*
 * Draws the open upload list: a header with totals and buttons for many uploads at once, and the
 * lines below it. `UploadPanel` subscribes to the store's view and passes it to the header, while
 * `UploadItems` gets the actions alone and finds its own view. The only state kept here is the
 * height held while the pointer is over the panel. Minimizing and closing are left to the parent
 * through separate callbacks.
 */
import { Minus, Upload, X } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, closeByEscape, IconButton } from '../../ui/index.ts';
import { UploadItems } from './UploadItems.tsx';
import { UploadCounts, UploadsProgress } from './UploadTotals.tsx';
import { clearFinishedUploads, uploadRows } from './uploadListStore.ts';
import type { UploadsView } from './uploadRows.ts';
import type { UploadActions } from './useUploadActions.tsx';

interface Props {
  actions: UploadActions;
  onMinimize: () => void;
  /** The user does not want to see it. */
  onClose: () => void;
}

/** The open list. */
export function UploadPanel({ actions, onMinimize, onClose }: Props) {
  const view = useStore(uploadRows.view);
  /** It grows upwards, so that its rows and buttons would move under the pointer. */
  const [heldHeight, setHeldHeight] = useState<number>();
  // The first pointer move fixes the present height, and `??` keeps that value through later
  // moves. Leaving sets it back to undefined, so that the section fits its content again, up to
  // its `max-h`.
  return (
    <section
      aria-label="Upload Progress"
      style={{ height: heldHeight }}
      // Not as soon as it is there: it often comes up under a pointer that rests.
      onPointerMove={({ currentTarget }) => setHeldHeight((held) => held ?? currentTarget.offsetHeight)}
      onPointerLeave={() => setHeldHeight(undefined)}
      onKeyDown={closeByEscape(onClose)}
      className="@container mb-2 flex max-h-[min(20rem,25dvh)] animate-fade-in flex-col rounded-lg border border-line bg-surface shadow-sheet"
    >
      <Header view={view} actions={actions} onMinimize={onMinimize} onClose={onClose} />
      <UploadItems actions={actions} />
    </section>
  );
}

function Header({ view, actions, onMinimize, onClose }: Props & { view: UploadsView }) {
  // `counts` is about the current uploads and `earlierCounts` about those below the heading.
  // Retrying cancelled uploads is offered for either, so both are added there, while cancelling
  // all depends on `active` alone.
  const { counts, earlierCounts, active, earlier } = view;
  return (
    <header className="shrink-0 border-line border-b">
      <div className="flex h-9 items-center gap-2 pr-1 pl-4">
        <Upload aria-hidden className="size-4 shrink-0 text-muted" />
        <h2 className="truncate font-semibold">Upload Progress</h2>
        {earlier.length > 0 && (
          <span className="truncate text-muted text-xs @max-3xl:hidden">Current uploads</span>
        )}
        <UploadCounts view={view} />
        {active + counts.error + counts.canceled + counts.completed === 0 && (
          <span className="truncate text-muted text-xs">Track your uploads in real-time</span>
        )}
        <div className="ml-auto flex shrink-0 items-center gap-0.5">
          {counts.canceled + earlierCounts.canceled > 0 && (
            <Button variant="ghost" size="sm" onClick={actions.retryCanceled}>
              Retry cancelled
            </Button>
          )}
          <ClearFinished view={view} />
          {active > 0 && (
            <Button variant="ghost" size="sm" onClick={actions.cancelAll}>
              Cancel all
            </Button>
          )}
          <IconButton
            label="Minimize upload progress sheet"
            title="Minimize"
            compact
            className="text-muted"
            onClick={onMinimize}
          >
            <Minus aria-hidden />
          </IconButton>
          <IconButton
            label="Close upload progress sheet"
            title="Close, and stay closed for new files"
            compact
            className="text-muted"
            onClick={onClose}
          >
            <X aria-hidden />
          </IconButton>
        </div>
      </div>
      <UploadsProgress view={view} className="h-0.5 rounded-none" />
    </header>
  );
}

function ClearFinished({ view: { counts, earlier } }: { view: UploadsView }) {
  // Earlier uploads have all ended and count as a whole; of the current ones only the ended
  // statuses are added. With 1 earlier upload, 2 completed and 1 failed it says 4 finished.
  const finished = earlier.length + counts.completed + counts.skipped + counts.error + counts.canceled;
  if (finished === 0) return null;
  return (
    <>
      <span className="text-muted text-xs tabular-nums @max-3xl:hidden">
        {formatCount(finished)} finished
      </span>
      <Button
        variant="ghost"
        size="sm"
        onClick={({ currentTarget }) => {
          // The button goes with them, and the keyboard goes on from the list.
          currentTarget.closest<HTMLElement>('[data-slot=upload-list]')?.focus();
          // The focus has to move before this call, as a removed button would drop it to the
          // document's body. `closest` looks for a container outside this component, and without
          // one the focus is simply not moved.
          clearFinishedUploads();
        }}
      >
        Clear finished
      </Button>
    </>
  );
}
