/*
 * Offers recent periods of change as buttons, each leading to the state just before that period. A
 * timeline query for the scope drives the view: a line while it loads, an error with a retry if
 * the first load fails, and otherwise the buttons or a line saying that nothing was found. The
 * chosen moment belongs to the parent: a click passes a new one up through onPick, and it comes
 * back as a prop to mark the matching button.
 */
import type { ChangeWindow, HistoryScope } from '@corvane/bridge/history/timeTravel.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { RereadFailure } from '../../bucket-settings/index.ts';
import { explainFailure } from '../../failures/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, Section, Spinner } from '../../ui/index.ts';
import { useTimeTravelTimeline } from '../requests/useTimeTravel.ts';

interface Props {
  scope: HistoryScope;
  /** The moment that is shown. */
  moment: string;
  /**
   * Gets the checkpointBefore of the window that was clicked, not its start.
   */
  onPick: (moment: string) => void;
}

/**
 * Counted from the front of the list, so the order in which the windows arrive decides which are
 * shown.
 */
const mostShown = 8;

/** The latest hours in which something has changed here. Each leads to the moment before that. */
export function ChangeWindows({ scope, moment, onPick }: Props) {
  const reading = useTimeTravelTimeline(scope);
  // True only as long as there is no data at all. A later reading keeps the buttons in place and
  // shows a spinner in the section's heading.
  if (reading.isPending)
    return (
      <Windows>
        <p className={place}>
          <Spinner /> Loading recent version activity…
        </p>
      </Windows>
    );
  // Only a failed first load ends here. If a later reading fails, the data from before is still
  // there, so the windows stay and RereadFailure is given the error to tell.
  if (reading.isLoadingError)
    return (
      <Windows>
        <div role="alert" className={place}>
          <span className="wrap-anywhere line-clamp-2 select-text">
            {explainFailure(reading.error, 'Recent activity is unavailable.', 's3:ListBucketVersions')}
          </span>
          <Button variant="outline" size="sm" loading={reading.isFetching} onClick={() => reading.refetch()}>
            Try again
          </Button>
        </div>
      </Windows>
    );
  // Past both checks above, data is there.
  const { windows, truncated } = reading.data;
  // A button is marked by comparing strings: its checkpointBefore must equal the moment character
  // for character. A moment from elsewhere that falls between two windows marks none. The note on
  // the safety cap does not depend on the list, so it can also stand below the line that nothing
  // was found.
  return (
    <Windows isRefetching={reading.isRefetching}>
      <RereadFailure what="recent activity" reading={reading} />
      {windows.length > 0 ? (
        // The padding leaves room for the outline of what has the focus, the height for a scroll bar.
        <ul aria-label="Recent S3 change windows" className="-m-1 flex min-h-17 gap-2 overflow-x-auto p-1">
          {windows.slice(0, mostShown).map((window) => (
            <li key={window.start} className="shrink-0">
              <WindowButton
                window={window}
                isShown={window.checkpointBefore === moment}
                onPick={() => onPick(window.checkpointBefore)}
              />
            </li>
          ))}
        </ul>
      ) : (
        <p className={place}>No version writes or deletions found in this scope during the last 30 days.</p>
      )}
      {truncated && (
        <p className="mt-1.5 text-muted text-xs">
          Activity scan reached the safety cap. Narrow the current prefix for a complete timeline.
        </p>
      )}
    </Windows>
  );
}

/** A line as high as the buttons that take its place. */
const place = 'mb-2 flex h-13 items-center gap-2 text-muted';

/**
 * The same frame for loading, failure and result, so that the heading stays put while the content
 * changes.
 */
function Windows({ isRefetching = false, children }: { isRefetching?: boolean; children: React.ReactNode }) {
  return (
    <Section title="Recent change windows" actions={isRefetching && <Spinner />}>
      {children}
    </Section>
  );
}

interface WindowButtonProps {
  window: ChangeWindow;
  /**
   * Whether the moment before this window is the one on view; told to assistive technology as a
   * pressed button.
   */
  isShown: boolean;
  onPick: () => void;
}

/**
 * Two objects with three writes and one deletion read "2 objects · 3 writes · 1 deleted", and the
 * last part is red only above zero. Without sample keys the hint is undefined, so React leaves the
 * attribute out. The height matches that of the placeholder line, so nothing jumps when the
 * buttons arrive.
 */
function WindowButton({ window, isShown, onPick }: WindowButtonProps) {
  const { start, objectCount, versionWrites, deletions, sampleKeys } = window;
  return (
    <button
      type="button"
      aria-pressed={isShown}
      data-hint={sampleKeys.length ? `Examples: ${sampleKeys.map(visibleName).join(', ')}` : undefined}
      onClick={onPick}
      className="relative grid h-13 content-center rounded-md border border-line-strong px-3 text-left hover:bg-hover aria-pressed:border-accent aria-pressed:bg-selected"
    >
      <span className="font-medium">Before {formatDateTime(start)}</span>
      <span className="text-muted text-xs">
        {pluralizeCount(objectCount, 'object')} · {pluralizeCount(versionWrites, 'write')} ·{' '}
        <span className={deletions > 0 ? 'text-danger' : undefined}>{formatCount(deletions)} deleted</span>
      </span>
    </button>
  );
}
