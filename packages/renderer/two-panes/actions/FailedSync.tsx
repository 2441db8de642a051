/*
 * Sums up a sync that did not do all it should: a badge, the counts, a button that compares again,
 * and a list of failures where there are any. It keeps no state and starts no sync; the button
 * only calls the comparison, and is disabled while one runs.
 */
import type { SyncOutcome } from '@corvane/bridge/two-panes/localSync.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, ExactName, StatusBadge } from '../../ui/index.ts';
import type { Comparison } from '../comparison/useComparison.ts';

/** What a sync has not done, and why. Only a new comparison tells what is left to do. */
export function FailedSync({ outcome, comparison }: { outcome: SyncOutcome; comparison: Comparison }) {
  // The badge follows `failed`, the list follows `failures`. With 3 failed it reads "3 failed" as
  // a danger; with 0 the sync merely ended early, which is the warning "Not finished".
  // `relativePath` is the key of a list item, so a path may occur only once in `failures`.
  const { copied, deleted, skipped, failed, failures } = outcome;
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 tabular-nums">
        <StatusBadge variant={failed > 0 ? 'danger' : 'warning'}>
          {failed > 0 ? `${formatCount(failed)} failed` : 'Not finished'}
        </StatusBadge>
        <span className="mr-auto">
          {formatCount(copied)} copied · {formatCount(deleted)} deleted · {formatCount(skipped)} preserved
        </span>
        <Button variant="outline" size="sm" disabled={comparison.isComparing} onClick={comparison.compare}>
          Compare again
        </Button>
      </div>
      {failures.length > 0 && (
        <ul
          aria-label="What has failed"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keyboard
          tabIndex={0}
          className="max-h-48 overflow-y-auto rounded-md border border-line"
        >
          {failures.map(({ relativePath, error }) => (
            <li
              key={relativePath}
              // There may be thousands.
              className="wrap-anywhere select-text border-line px-3 py-1.5 text-xs [contain-intrinsic-height:auto_2rem] [content-visibility:auto] not-last:border-b"
            >
              <ExactName name={relativePath} />: {visibleText(error)}
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
