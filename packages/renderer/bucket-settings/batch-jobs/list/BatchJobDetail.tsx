/*
 * Reads one job in full by its Region and id, and lays out its parts as rows. A placeholder stands
 * while the read is pending, and a notice with a retry button when loading fails. Reasons for a
 * status or a failure follow the rows only where the job has them.
 */
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { InlineNotice, NoticeButton, PropertyRow, Skeleton } from '../../../ui/index.ts';
import { ExactRow } from '../ExactRow.tsx';
import { placeOfReport } from '../placeOfReport.ts';
import { useBatchJob } from '../useBatchJobs.ts';

/** What a job works with, and why it has failed. */
export function BatchJobDetail(address: { region: string; jobId: string }) {
  // Both early returns have to come before the data is taken apart, as there is none to take apart
  // in either state.
  const reading = useBatchJob(address);
  if (reading.isPending) return <Skeleton className="h-20" />;
  if (reading.isLoadingError)
    return (
      <InlineNotice variant="danger">
        {reading.error.message}
        <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
          Try again
        </NoticeButton>
      </InlineNotice>
    );
  const {
    jobId,
    roleArn,
    manifest,
    operation,
    report,
    statusUpdateReason,
    failureReasons = [],
  } = reading.data;
  // A job may come without a manifest or a location. The empty object then makes both names
  // undefined instead of throwing.
  const { objectArn, eTag } = manifest?.location ?? {};
  return (
    <div data-testid="batch-job-detail">
      <ExactRow label="Job" text={jobId} canCopy />
      <ExactRow label="Role" text={roleArn} canCopy />
      <ExactRow label="Manifest" text={objectArn} canCopy />
      <ExactRow label="Manifest ETag" text={eTag} />
      <ExactRow label="Operation" text={operation && JSON.stringify(operation)} />
      <ExactRow label="Report" text={report?.enabled ? placeOfReport(report) : undefined} />
      {statusUpdateReason && <PropertyRow label="Reason" value={visibleText(statusUpdateReason)} />}
      {failureReasons.map(({ failureCode, failureReason }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: AWS may name one twice
        <p key={index} className="text-danger">
          {failureCode}: {visibleText(failureReason ?? '')}
        </p>
      ))}
    </div>
  );
}
