/*
 * Decides what stands in the folder's place, in a fixed order: a hint when no moment is picked, a
 * failure when nothing could be loaded, a loading state, and then the listing or the reason why it
 * is empty. It works from the three values of `usePastFolder`: `reading` for failure and retry,
 * `shown` for what to draw, and `current` to tell whether that is still what was asked for.
 */
import { History } from 'lucide-react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { RereadFailure } from '../../bucket-settings/index.ts';
import { FailureState } from '../../failures/index.ts';
import { ExactName, mergeClassNames, PageState } from '../../ui/index.ts';
import { PastItems } from './PastItems.tsx';
import type { usePastFolder } from './usePastFolder.ts';

interface Props {
  folder: ReturnType<typeof usePastFolder>;
  /** A moment was picked. */
  hasMoment: boolean;
  /** Gets the folder's prefix. */
  onOpenFolder: (prefix: string) => void;
}

/** What was in a folder, or why that cannot be seen. While another one is read, the last one stays, faded. */
export function PastFolderContent({ folder: { reading, current, shown }, hasMoment, onOpenFolder }: Props) {
  // Has to come first: with no moment there is nothing to show, and the code would fall through to
  // the loading text.
  if (!hasMoment)
    return (
      <PageState
        variant="empty"
        icon={<History />}
        title="Go back to an earlier moment"
        description={
          <>
            Pick a date and click <strong>Travel</strong> to view the bucket at that moment.
          </>
        }
        className="flex-1"
      />
    );
  // True only if the query failed without having any data. When a later reread fails, the listing
  // stays and `RereadFailure` reports it above the rows.
  if (reading.isLoadingError)
    return (
      <FailureState
        title={reading.error instanceof RequestFailure ? 'Snapshot unavailable' : "Couldn't load snapshot"}
        error={reading.error}
        permission="s3:ListBucketVersions"
        isRetrying={reading.isFetching}
        onRetry={reading.refetch}
        className="flex-1"
      />
    );
  if (!shown)
    return (
      <PageState
        variant="loading"
        title="Reading the version history"
        description="This can take a minute in a large bucket. You can pick another moment meanwhile."
        className="flex-1"
      />
    );
  // The names below come from the shown moment and not from the one asked for, so that they fit
  // the rows while another folder is read.
  const { moment, view } = shown;
  // `inert` keeps clicks and focus away from rows of the folder before. The key on `PastItems`
  // mounts it anew for another moment or folder, which puts its current row back to the first. An
  // empty view that was truncated gets its own text, as unread versions may still hold something.
  return (
    <div
      inert={!current}
      aria-busy={!current}
      className={mergeClassNames('flex flex-1 flex-col transition-opacity', !current && 'opacity-40')}
    >
      <div className="p-2 empty:hidden">{current && <RereadFailure what="folder" reading={current} />}</div>
      {view.folderCount + view.objectCount > 0 ? (
        <PastItems
          key={JSON.stringify(moment)}
          bucketName={moment.bucketName}
          view={view}
          onOpenFolder={onOpenFolder}
        />
      ) : view.truncated ? (
        <PageState
          variant="empty"
          title="Nothing of that moment among the versions that were read"
          description="There are too many to read them all. Open Time Travel from inside a folder with fewer versions."
          className="flex-1"
        />
      ) : (
        <PageState
          variant="empty"
          title={
            <>
              No objects existed in {moment.prefix ? <ExactName name={moment.prefix} /> : 'this bucket'} at
              the chosen moment.
            </>
          }
          description="Pick a moment after the files were added and before they were deleted."
          className="flex-1"
        />
      )}
    </div>
  );
}
