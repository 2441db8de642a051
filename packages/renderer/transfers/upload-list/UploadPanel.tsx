import { Minus, Upload, X } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { useStore } from 'zustand';
import { formatCount } from '../../formatNumbers.ts';
import { Badge, Button, IconButton, Progress } from '../../ui/index.ts';
import { UploadItems } from './UploadItems.tsx';
import { uploadListStore, uploadRows } from './uploadListStore.ts';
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
  const closeByKey = (event: KeyboardEvent) => {
    // Not the Escape that a tooltip or a question has taken for itself.
    if (event.key !== 'Escape' || event.defaultPrevented) return;
    event.preventDefault();
    onClose();
  };
  return (
    <section
      aria-label="Upload Progress"
      onKeyDown={closeByKey}
      className="@container mx-2 mb-2 flex max-h-[min(20rem,40dvh)] animate-fade-in flex-col rounded-lg border border-line bg-surface shadow-sheet"
    >
      <Header view={view} actions={actions} onMinimize={onMinimize} onClose={onClose} />
      <UploadItems actions={actions} />
      <Footer view={view} />
    </section>
  );
}

function Header({ view, actions, onMinimize, onClose }: Props & { view: UploadsView }) {
  const { counts, active, earlier, percent } = view;
  const failed = counts.error + counts.canceled;
  const counted = active + counts.completed;
  return (
    <header className="shrink-0 border-line border-b">
      <div className="flex h-11 items-center gap-2 pr-1.5 pl-3">
        <Upload aria-hidden className="size-4 shrink-0 text-muted" />
        <h2 className="truncate font-semibold">Upload Progress</h2>
        {earlier.length > 0 && (
          <span className="truncate text-muted text-xs @max-xl:hidden">Current uploads</span>
        )}
        <div className="flex items-center gap-1.5 tabular-nums">
          {active > 0 && <Badge variant="info">{formatCount(active)} active</Badge>}
          {failed > 0 && <Badge variant="destructive">{formatCount(failed)} failed</Badge>}
          {counts.completed > 0 && <Badge variant="success">{formatCount(counts.completed)} done</Badge>}
          {active + failed + counts.completed === 0 && (
            <span className="truncate text-muted text-xs">Track your uploads in real-time</span>
          )}
        </div>
        <div className="ml-auto flex shrink-0 items-center gap-0.5">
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
      {counted > 0 && (
        <Progress
          aria-label="Aggregate upload progress"
          value={percent}
          variant={active === 0 ? 'success' : 'default'}
          className="h-0.5 rounded-none"
        />
      )}
    </header>
  );
}

function Footer({ view: { counts, earlier, current } }: { view: UploadsView }) {
  const finished = earlier.length + counts.completed + counts.skipped + counts.error + counts.canceled;
  if (finished === 0) return null;
  const clear = () => {
    uploadRows.clearFinished();
    if (finished === current.length + earlier.length) uploadListStore.setState({ isOpen: false });
  };
  return (
    <footer className="flex h-9 shrink-0 items-center justify-between border-line border-t pr-1.5 pl-3 text-muted text-xs tabular-nums">
      {formatCount(finished)} finished
      <Button variant="ghost" size="sm" onClick={clear}>
        Clear finished
      </Button>
    </footer>
  );
}
