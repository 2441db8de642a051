/*
 * Tells what scheduled scans have brought: changes in public access, the last error and the next
 * run. The changes hang on the last successful run and the error on its own field, so both can be
 * shown together when a later run has failed.
 */
import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { ExactName, InlineNotice } from '../../ui/index.ts';

/** How the last scheduled scan has ended, and when the next one is due. */
export function ScheduleOutcome({ schedule }: { schedule: ScheduledScan }) {
  // The next run is named only if the schedule is on and the time lies ahead; a date that cannot
  // be parsed gives NaN, which fails the comparison.
  const { enabled, nextRunAt, lastError, lastStatus, lastSuccessfulRunId } = schedule;
  return (
    <div className="mt-2 grid gap-2">
      {lastSuccessfulRunId && <PublicChanges schedule={schedule} />}
      {lastError && (
        <InlineNotice variant={lastStatus === 'already-running' ? 'info' : 'warning'}>
          {visibleText(lastError)}
        </InlineNotice>
      )}
      {enabled && Date.parse(nextRunAt) > Date.now() && (
        <p className="text-muted">Next scan: {formatDateTime(nextRunAt)}</p>
      )}
    </div>
  );
}

function PublicChanges({ schedule }: { schedule: ScheduledScan }) {
  const { lastStatus, lastRunAt, comparisonRunId, newlyPublicCount = 0, resolvedPublicCount = 0 } = schedule;
  const { publicDiffSample: sample = [] } = schedule;
  // The date is given only if the latest run succeeded. After a failed one the changes below come
  // from an earlier run, and its date would mislead.
  const when = lastStatus === 'success' && lastRunAt ? `Last scan: ${formatDateTime(lastRunAt)}. ` : '';
  // Without a run to compare with, no change can be told yet.
  if (!comparisonRunId) return <p>{when}The next one tells what has become public since.</p>;
  const closed = resolvedPublicCount ? ` ${pluralizeCount(resolvedPublicCount, 'exposure')} closed.` : '';
  if (!newlyPublicCount)
    return (
      <p>
        {when}Nothing has become public since the one before.{closed}
      </p>
    );
  // The sample may hold fewer keys than were counted: 12 exposures with a sample of 10 leave "and
  // 2 more". It is measured before duplicates are dropped for the list, so a key that occurs twice
  // shows once but counts as two.
  const left = newlyPublicCount - sample.length;
  return (
    <InlineNotice
      variant="danger"
      title={`${pluralizeCount(newlyPublicCount, 'new exposure')} since the scan before`}
    >
      <p>
        {when}
        {closed}
      </p>
      <ul className="mt-1 max-h-40 overflow-y-auto">
        {[...new Set(sample)].map((key) => (
          <li key={key}>
            <ExactName name={key} />
          </li>
        ))}
        {left > 0 && <li>and {formatCount(left)} more</li>}
      </ul>
    </InlineNotice>
  );
}
