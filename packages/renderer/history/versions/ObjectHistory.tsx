/*
 * Loads the versions of one object and shows them as a list, from which two can be picked,
 * compared or changed. The outer component handles the first read and its failure; the inner one
 * is mounted only with loaded data and derives rows, picks and the pair from it on each render.
 * The pair being compared belongs to the parent, which gets it through onCompare and hands it back
 * as compared. Meanwhile the list is hidden, not unmounted, so its state outlasts the comparison.
 */
import type { VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { RereadFailure, useVersionActions, versionRowsForKey } from '../../bucket-settings/index.ts';
import { FailureState } from '../../failures/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Button, FramedDialogFooter, InlineNotice, PageState } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { VersionCompareView } from '../compare/VersionCompareView.tsx';
import {
  type ComparePair,
  newestTwoVersionIds,
  orderedComparePair,
  toggleCompareSelection,
} from './compareSelection.ts';
import { ListFailure } from './ListFailure.tsx';
import { useObjectHistory } from './useObjectHistory.ts';
import { VersionGrid } from './VersionGrid.tsx';
import { versionNotices } from './versionNotices.ts';

interface Props {
  object: ObjectAddress;
  /** The two newest versions are picked at first. */
  isForComparison: boolean;
  /** What is compared in place of the list. */
  compared: ComparePair | undefined;
  /**
   * Called with the pair to open the comparison, and with undefined to go back to the list.
   */
  onCompare: (pair: ComparePair | undefined) => void;
  onClose: () => void;
}

/** What the dialog shows below its title once the bucket is known to keep versions. */
export function ObjectHistory({ object, ...rest }: Props) {
  const history = useObjectHistory(object);
  if (history.isPending) return <PageState variant="loading" title="Loading object versions" />;
  // Holds only when the first read failed. A later failure keeps the loaded data, so the list
  // stays and a notice above it tells of the error.
  if (history.isLoadingError)
    return (
      <FailureState
        title="Couldn't list versions"
        error={history.error}
        permission="s3:ListBucketVersions"
        isRetrying={history.isFetching}
        onRetry={history.refetch}
      />
    );
  return <LoadedHistory object={object} history={history} page={history.data} {...rest} />;
}

interface LoadedProps extends Props {
  history: ReturnType<typeof useObjectHistory>;
  /** All that was loaded. */
  page: VersionPage;
}

function LoadedHistory({
  object,
  history,
  page,
  isForComparison,
  compared,
  onCompare,
  onClose,
}: LoadedProps) {
  const rows = useMemo(() => versionRowsForKey(page, object.key), [page, object.key]);
  // Delete markers are rows but have no content to compare: a marker and one version make two
  // rows, yet a count of 1.
  const versionCount = rows.filter(({ isDeleteMarker }) => !isDeleteMarker).length;
  // Runs once, on mount. That is early enough because the rows are already loaded then; pages that
  // come later do not change the first picks.
  const [selection, setSelection] = useState<readonly string[]>(() =>
    isForComparison ? newestTwoVersionIds(rows) : [],
  );
  // Counts loaded versions only, so it can turn true when a further page arrives.
  const canCompare = versionCount > 1;
  /** The picked versions without those that are gone. */
  const picked = canCompare ? selection.filter((id) => rows.some(({ versionId }) => versionId === id)) : [];
  // Undefined until two picks remain, which keeps Compare disabled. With v1 and v2 picked and v1
  // deleted, picked is just v2, the text says 1/2 and there is no pair.
  const pair = orderedComparePair(picked, rows);
  const isReadOnly = useReadOnlyProfileGuard();
  const compareButton = useRef<HTMLButtonElement>(null);
  const list = useRef<HTMLDivElement>(null);
  // After a failed next page the Load more button gives way to Try again in the notice; both run
  // the same function, so the one retries what the other began.
  const { hasNextPage, isFetching, isStale, isFetchNextPageError } = history;
  // Fetching alone would also be true while a next page loads; together with staleness it means
  // that the rows on screen may be outdated.
  const { actions, question } = useVersionActions({
    bucketName: object.bucketName,
    page,
    isReading: isStale && isFetching,
    notices: versionNotices,
  });
  // Loading runs in two steps when a reading is under way. With cancelRefetch off, refetch joins
  // that reading and does not start another; only after it ends is the next page asked for, so
  // both results are kept.
  const more = useSingleFlight(async () => {
    // The next page would take the place of a reading that tells what has changed.
    if (isFetching) await history.refetch({ cancelRefetch: false });
    // Taken from the result, since the outer value of the same name is from the render in which
    // the click happened.
    const { hasNextPage } = await history.fetchNextPage({ cancelRefetch: false });
    // The button that had the keyboard goes then.
    if (!hasNextPage) list.current?.querySelector<HTMLElement>('[role=grid]')?.focus({ preventScroll: true });
  });

  const leaveComparison = () => {
    // The Compare button sits in the hidden list, and a hidden element cannot take the focus. The
    // list therefore has to be rendered visible before the next line runs; an ordinary state
    // update would come too late.
    flushSync(() => onCompare(undefined));
    compareButton.current?.focus();
  };

  return (
    <>
      {compared && (
        <VersionCompareView
          bucketName={object.bucketName}
          objectKey={object.key}
          left={compared[0]}
          right={compared[1]}
          onBack={leaveComparison}
        />
      )}
      {/* It keeps where it was scrolled to. */}
      <div ref={list} hidden={!!compared} className="flex min-h-0 flex-1 flex-col [&[hidden]]:hidden">
        {rows.length > 0 && (
          <div className="flex min-h-control shrink-0 items-center gap-3 px-5 pt-3 pb-2 text-muted">
            <p role="status" className="mr-auto">
              {pluralizeCount(rows.length, 'version')} loaded{hasNextPage && ' — more available'}
            </p>
            {canCompare && (
              <>
                <p>{pair ? '2 versions selected' : `Select two versions to compare (${picked.length}/2)`}</p>
                <Button
                  ref={compareButton}
                  variant="outline"
                  size="sm"
                  className="text-ink"
                  disabled={!pair}
                  onClick={() => onCompare(pair)}
                >
                  Compare
                </Button>
              </>
            )}
          </div>
        )}
        <div className="grid gap-2 px-5 not-empty:pb-3">
          {isReadOnly && <ReadOnlyReason what="changing versions" />}
          <RereadFailure what="versions" reading={history} />
          {isFetchNextPageError && (
            <ListFailure error={history.error} isRetrying={more.isPending} onRetry={more.run} />
          )}
          {isForComparison && !canCompare && !hasNextPage && rows.length > 0 && (
            <NothingToCompare hasVersion={versionCount > 0} />
          )}
        </div>
        {rows.length > 0 ? (
          <VersionGrid
            bucketName={object.bucketName}
            rows={rows}
            picked={picked}
            onPick={canCompare ? (row) => setSelection(toggleCompareSelection(picked, row)) : undefined}
            actions={actions}
          />
        ) : (
          <PageState variant="empty" title="No versions found for this key" />
        )}
      </div>
      <FramedDialogFooter>
        {hasNextPage && !isFetchNextPageError && !compared && (
          <Button variant="outline" loading={more.isPending} loadingText="Loading..." onClick={more.run}>
            Load more
          </Button>
        )}
        <Button variant="outline" onClick={onClose}>
          Close
        </Button>
      </FramedDialogFooter>
      {question}
    </>
  );
}

/** Says why an object that was to be compared has fewer than two versions. */
function NothingToCompare({ hasVersion }: { hasVersion: boolean }) {
  // Shown only when all pages are loaded and there are rows, so a missing version here means that
  // every row is a delete marker.
  return hasVersion ? (
    <InlineNotice title="This object has only one version">
      There is nothing to compare it with yet. Each upload or edit of this key keeps a new version while
      versioning is on; open Compare again once there are two.
    </InlineNotice>
  ) : (
    <InlineNotice title="No versions to compare">
      Only delete markers are stored for this key, and they have no content to compare.
    </InlineNotice>
  );
}
