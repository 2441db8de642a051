/*
 * Turns the state of a search into what stands between the features and the object rows: a hint, a
 * spinner, an error with a retry, or a summary. A finished search can bring several notes at once,
 * on the count, an empty result, a cut-off list and skipped buckets. The objects themselves are
 * drawn by the panel.
 */
import type { SkippedBucket } from '@corvane/bridge/objects/bucketSearch.ts';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Badge, CollapsibleSection, InlineNotice, NoticeButton, Spinner } from '../../ui/index.ts';
import type { KeySearch } from './useKeySearch.ts';

interface Props {
  search: KeySearch;
  /**
   * Keeps the hint away while something is typed but its search has not begun, when the state is
   * still `none`.
   */
  hasQuery: boolean;
  /** Features match, so that there is something to show without objects. */
  hasFeatures: boolean;
  onRetry: () => void;
}

const muted = 'px-2 py-1.5 text-muted';

/** Says how the search goes, or what came of it beside the objects themselves. */
export function SearchOutcome({ search, hasQuery, hasFeatures, onRetry }: Props) {
  switch (search.state) {
    case 'none':
      return hasQuery ? null : <p className={muted}>Type to search for objects across all buckets</p>;
    case 'searching':
      return (
        <p role="status" className={`${muted} flex items-center gap-2`}>
          <Spinner />
          Searching across all buckets...
        </p>
      );
    case 'failed':
      return (
        <InlineNotice variant="danger" className="select-text">
          <p>{search.reason}</p>
          <NoticeButton onClick={onRetry}>Retry</NoticeButton>
        </InlineNotice>
      );
    case 'done': {
      // `pattern` is the text the search ran with, so the message about no results names what was
      // really looked for.
      const { pattern, results, skippedBuckets, isCutShort } = search;
      // The set counts a bucket once: objects from photos, logs and photos again make 3 results
      // across 2 buckets.
      const buckets = new Set(results.map(({ bucketName }) => bucketName)).size;
      return (
        <>
          <p role="status" className="flex items-center gap-1.5 px-2 py-1 text-muted text-xs">
            <Badge variant="secondary">{pluralizeCount(results.length, 'result')}</Badge>
            {buckets > 0 && `across ${pluralizeCount(buckets, 'bucket')}`}
          </p>
          {results.length === 0 && !hasFeatures && (
            <p className={`${muted} wrap-anywhere`}>
              No results found for "{pattern}"
              {skippedBuckets.length > 0 && ' in the buckets that could be searched'}
            </p>
          )}
          {isCutShort && (
            <InlineNotice className="my-1 px-2 py-1.5">
              There are more results than can be shown. Type more of the key to find the others.
            </InlineNotice>
          )}
          {skippedBuckets.length > 0 && <Skipped buckets={skippedBuckets} isOpen={results.length === 0} />}
        </>
      );
    }
  }
}

/** Names the buckets that were not searched, with each reason once. */
function Skipped({ buckets, isOpen }: { buckets: SkippedBucket[]; isOpen: boolean }) {
  // The text of the error is the key, so payroll and legal, both with "Access Denied", become one
  // entry that reads "payroll, legal".
  const reasons = Map.groupBy(buckets, ({ error }) => error);
  return (
    <InlineNotice variant="warning" className="my-1 gap-2 px-2 py-1.5">
      <CollapsibleSection
        title={`${pluralizeCount(buckets.length, 'bucket')} could not be searched`}
        defaultOpen={isOpen}
      >
        <dl className="select-text text-ink">
          {[...reasons].map(([reason, skipped]) => (
            <div key={reason} className="not-first:mt-1.5">
              <dt>{reason}</dt>
              <dd className="text-muted">{skipped.map(({ bucketName }) => bucketName).join(', ')}</dd>
            </div>
          ))}
        </dl>
      </CollapsibleSection>
    </InlineNotice>
  );
}
