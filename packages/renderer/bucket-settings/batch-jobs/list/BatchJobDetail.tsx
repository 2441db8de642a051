import { InlineNotice, NoticeButton, PropertyRow, Skeleton } from '../../../ui/index.ts';
import { useBatchJob } from '../useBatchJobs.ts';

/** What a job works with, and why it has failed. */
export function BatchJobDetail(address: { region: string; jobId: string }) {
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
  const { objectArn, eTag } = manifest?.location ?? {};
  return (
    <div data-testid="batch-job-detail">
      <PropertyRow label="Job" mono value={jobId} copyable={jobId} />
      <PropertyRow label="Role" mono value={roleArn} copyable={roleArn} />
      <PropertyRow label="Manifest" mono value={objectArn && `${objectArn} @ ${eTag}`} copyable={objectArn} />
      <PropertyRow label="Operation" mono value={operation && JSON.stringify(operation)} />
      <PropertyRow
        label="Report"
        mono
        value={report?.enabled && [report.bucket, report.prefix].filter(Boolean).join('/')}
      />
      {statusUpdateReason && <PropertyRow label="Reason" value={statusUpdateReason} />}
      {failureReasons.map(({ failureCode, failureReason }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: AWS may name one twice
        <p key={index} className="text-danger">
          {failureCode}: {failureReason}
        </p>
      ))}
    </div>
  );
}
