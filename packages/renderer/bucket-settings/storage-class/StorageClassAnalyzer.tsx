/*
 * Offers an on-demand count of a bucket's objects by storage class. The reading comes from
 * `useBucketStorageAnalysis`, which is disabled by default, so nothing is scanned until the button
 * calls `refetch`. What has been found goes down to `Breakdown`, which adds the scan time and the
 * limit warning and leaves the figures to `ClassTable`. An error, a result and a running scan can
 * overlap, and the order of the checks decides which of them the user sees.
 */
import type { StorageAnalysis } from '@corvane/bridge/cost/bucketMetrics.ts';
import { ChartPie } from 'lucide-react';
import { messageOf } from '../../answers/messageOf.ts';
import { dataOf } from '../../requests/index.ts';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, ExactName, InlineNotice, Section } from '../../ui/index.ts';
import { ClassTable } from './ClassTable.tsx';
import { useBucketStorageAnalysis } from './useBucketStorageAnalysis.ts';

/** Shows how many objects and bytes a bucket has in each storage class, when the user asks for it. */
export function StorageClassAnalyzer({ bucketName }: { bucketName: string }) {
  const reading = useBucketStorageAnalysis(bucketName);
  const { isFetching, error, refetch } = reading;
  // Kept apart from `error`, because a refresh can fail while an earlier result is still there.
  const found = dataOf<StorageAnalysis>(reading);
  // The error is checked first: after a failed refresh the button offers a retry, even if older
  // figures exist. The notice below follows the same order once fetching has ended, so stale
  // figures do not pass for the new scan's.
  const label = error ? 'Retry analysis' : found ? 'Refresh analysis' : 'Run analysis';
  return (
    <Section
      title="Storage Class Breakdown"
      actions={
        <Button
          variant="outline"
          size="sm"
          loading={isFetching}
          loadingText="Analyzing storage..."
          onClick={() => void refetch()}
        >
          <ChartPie aria-hidden />
          {label}
        </Button>
      }
    >
      <div className="grid gap-3">
        <p className="text-pretty text-muted">
          Scan current objects in <ExactName name={bucketName} /> to compare object counts and bytes by
          storage class. Scans up to 10,000 objects across the whole bucket, including folders. Older versions
          and delete markers are excluded. Objects are unchanged; S3 listing requests may incur charges.
        </p>
        {error && !isFetching ? (
          <InlineNotice variant="danger" title="Storage analysis failed">
            {messageOf(error, '')}
          </InlineNotice>
        ) : found ? (
          <Breakdown found={found} bucketName={bucketName} isFetching={isFetching} />
        ) : (
          !isFetching && (
            <InlineNotice title="Ready to analyze">
              Run analysis to load the storage class breakdown.
            </InlineNotice>
          )
        )}
      </div>
    </Section>
  );
}

interface BreakdownProps {
  found: StorageAnalysis;
  bucketName: string;
  isFetching: boolean;
}

/**
 * Rendered during a refresh too, with the previous result; `isFetching` only changes the caption,
 * so the table does not vanish while a scan runs.
 */
function Breakdown({ found, bucketName, isFetching }: BreakdownProps) {
  // `truncated` decides on the warning, not a comparison of the two counts: with both at 4 it
  // reads "Only 4 objects were analyzed (limit: 4)".
  const { analyzedAt, truncated, totalObjects, scanLimit, storageClasses } = found;
  return (
    <>
      <p className="text-muted text-xs">
        Last successful scan: {formatDateTime(analyzedAt)}.{' '}
        {isFetching ? 'Showing previous results while refreshing.' : 'Refresh after changing objects.'}
      </p>
      {truncated && (
        <InlineNotice variant="warning" title="Partial results — scan limit reached">
          Only {formatCount(totalObjects)} objects were analyzed (limit: {formatCount(scanLimit)}). Counts,
          bytes, and percentages below describe the scanned objects, not the whole bucket.
        </InlineNotice>
      )}
      {storageClasses.length === 0 ? (
        <InlineNotice title="No current objects found">
          The scan completed successfully. Upload objects, then refresh the analysis.
        </InlineNotice>
      ) : (
        <ClassTable found={found} bucketName={bucketName} />
      )}
    </>
  );
}
