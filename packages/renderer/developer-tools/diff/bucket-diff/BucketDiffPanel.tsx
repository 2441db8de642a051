/*
 * Holds the two places to compare and runs the comparison through one state value that goes from
 * none to running and then to done or failed. Submitting the form starts a run, which lists both
 * buckets page by page and is sorted into three columns. Each run has an abort controller, and an
 * edit or unmounting aborts the current one, so that a late result isn't shown for places that are
 * no longer named.
 */
import type { ListObjectsRequest } from '@corvane/bridge/objects/browsing.ts';
import { Columns3 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { messageOf } from '../../../answers/messageOf.ts';
import { useChange } from '../../../requests/index.ts';
import { formatCount, pluralizeCount } from '../../../text/formatNumbers.ts';
import { Badge, Button, InlineNotice, NoticeButton, PageState } from '../../../ui/index.ts';
import { ResultArea } from '../ResultArea.tsx';
import { BucketSide } from './BucketSide.tsx';
import { type BucketDiff, type BucketPlace, compareBuckets } from './compareBuckets.ts';
import { ObjectColumn } from './ObjectColumn.tsx';

/**
 * The error and the diff exist just in the state they belong to, so a failed run can't show the
 * columns of an earlier one.
 */
type Comparison =
  { state: 'none' | 'running' } | { state: 'failed'; error: string } | { state: 'done'; diff: BucketDiff };

const nowhere: BucketPlace = { bucketName: '', prefix: '' };

/** Lists what lies in two buckets, and sorts it by where it is. */
export function BucketDiffPanel() {
  const [left, setLeft] = useState(nowhere);
  const [right, setRight] = useState(nowhere);
  const [comparison, setComparison] = useState<Comparison>({ state: 'none' });
  // The controller of the latest run. It is a ref because replacing it needs no redraw.
  const running = useRef<AbortController>(undefined);
  const listPage = useChange({
    request: (page: ListObjectsRequest) => api.listObjectsForBucket(page),
    reason: 'Failed to list objects',
  });
  // Once the panel is gone, the listing stops before it asks for its next page.
  useEffect(() => () => running.current?.abort(), []);

  /** What was found belongs to the places that were compared. */
  const changing = (set: (place: BucketPlace) => void) => (place: BucketPlace) => {
    // Aborts before the state is cleared, so the run that is ending finds its signal aborted and
    // leaves the new state alone.
    running.current?.abort();
    setComparison({ state: 'none' });
    set(place);
  };
  // The form starts it without folder contents; the button in the folder notice starts it with
  // them, for the same two places.
  const compare = async (withFolderContents = false) => {
    const run = new AbortController();
    running.current = run;
    setComparison({ state: 'running' });
    // Both outcomes become a Comparison, so a failed listing doesn't throw here. An abort ends up
    // as failed, too, and is dropped by the check that follows.
    const ended = await compareBuckets(
      { ...left, withFolderContents },
      { ...right, withFolderContents },
      listPage,
      run.signal,
    ).then(
      (diff): Comparison => ({ state: 'done', diff }),
      (error): Comparison => ({ state: 'failed', error: messageOf(error, 'Comparison failed') }),
    );
    // The signal is looked at between pages, so a run can still finish after an edit. Without this
    // check it would replace the cleared state with its old result.
    if (run.signal.aborted) return;
    // Where one listing has failed, the other one need not go on.
    run.abort();
    setComparison(ended);
  };
  const diff = comparison.state === 'done' ? comparison.diff : undefined;
  // The count adds up both sides, so a folder 2026/ in each bucket makes 2. While it is above
  // zero, an empty column can't claim that there is nothing at all.
  const none = diff?.folders ? 'None outside folders' : 'None';
  return (
    <form
      className="contents"
      onSubmit={(event) => {
        // Keeps the browser from submitting the form itself, which would load the page anew.
        event.preventDefault();
        void compare();
      }}
    >
      <div className="grid gap-x-6 gap-y-4 md:grid-cols-2">
        <BucketSide title="Left Bucket" place={left} onChange={changing(setLeft)} />
        <BucketSide title="Right Bucket" place={right} onChange={changing(setRight)} />
      </div>
      <div className="flex min-h-control flex-wrap items-center gap-2">
        <Button
          type="submit"
          loading={comparison.state === 'running'}
          disabled={!left.bucketName || !right.bucketName}
        >
          Compare
        </Button>
        <div role="status" className="flex flex-wrap gap-2">
          {diff && (
            <>
              <Badge variant="secondary">Left only: {formatCount(diff.onlyLeft.length)}</Badge>
              <Badge variant="secondary">Right only: {formatCount(diff.onlyRight.length)}</Badge>
              <Badge variant="secondary">Both: {formatCount(diff.both.length)}</Badge>
            </>
          )}
        </div>
      </div>
      <ResultArea>
        {comparison.state === 'failed' && <InlineNotice variant="danger">{comparison.error}</InlineNotice>}
        {comparison.state === 'running' && (
          <PageState variant="loading" title="Listing both buckets" className="flex-1" />
        )}
        {comparison.state === 'none' && (
          <PageState
            variant="empty"
            icon={<Columns3 />}
            title="Enter two bucket names and compare their contents"
            className="flex-1"
          />
        )}
        {diff && diff.folders > 0 && (
          <InlineNotice className="mb-3">
            What is in {pluralizeCount(diff.folders, 'folder')} was not compared.
            <NoticeButton onClick={() => void compare(true)}>Compare Folders, Too</NoticeButton>
          </InlineNotice>
        )}
        {diff && (
          <div className="grid min-h-0 grid-cols-3 grid-rows-1 items-start gap-3">
            <ObjectColumn title="Only in Left" objects={diff.onlyLeft} none={none} />
            <ObjectColumn title="In Both" objects={diff.both} none={none} />
            <ObjectColumn title="Only in Right" objects={diff.onlyRight} none={none} />
          </div>
        )}
      </ResultArea>
    </form>
  );
}
