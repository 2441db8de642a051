/*
 * Shows a scan in progress from the latest `progress` value alone, without state of its own. The
 * phase picks the headline, and the counts of buckets and requests fill the bar and the line below
 * it.
 */
import type { MoneyLeaksProgress } from '@corvane/bridge/money-leaks/requests.ts';
import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';
import { Progress, Spinner } from '../../ui/index.ts';

/**
 * Each phase must have a text here, or the `Record` does not compile.
 */
const phases: Record<MoneyLeaksProgress['phase'], string> = {
  listing: 'Listing the buckets…',
  account: 'Looking at CloudFront and CloudTrail…',
  buckets: 'Reading the buckets…',
  metrics: 'Asking CloudWatch how much they hold…',
  analyzing: 'Working out what it costs…',
  done: 'Writing the report…',
};

/** How far a scan is. */
export function RunningLeakScan({ progress }: { progress: MoneyLeaksProgress }) {
  const { phase, bucketsDone, bucketsTotal, requestsUsed, requestBudget, currentBucket } = progress;
  // Until the number of buckets is known, the bar and its count are left out, which also avoids
  // dividing by zero. With 30 of 120 buckets done, the bar stands at 25. The request count is
  // shown from the start.
  return (
    <section aria-label="Running scan" className="grid gap-2 rounded-lg border border-line px-4 py-3">
      <div className="flex items-center gap-2">
        <Spinner />
        <span role="status">{phases[phase]}</span>
      </div>
      {bucketsTotal > 0 && (
        <Progress aria-label="Scanned buckets" value={(100 * bucketsDone) / bucketsTotal} />
      )}
      <p className="flex flex-wrap gap-x-4 text-muted text-xs tabular-nums">
        {bucketsTotal > 0 && (
          <span>
            {formatCount(bucketsDone)} of {pluralizeCount(bucketsTotal, 'bucket')}
          </span>
        )}
        <span>
          {formatCount(requestsUsed)} of {pluralizeCount(requestBudget, 'request')} used
        </span>
        {currentBucket && <span className="wrap-anywhere">{currentBucket}</span>}
      </p>
      <p className="text-muted text-xs">The scan goes on when you close this dialog.</p>
    </section>
  );
}
