/*
 * Lists a distribution's invalidations with their status and time, beside the configuration
 * editor. One read drives the whole section: a skeleton while it is pending, a notice with a retry
 * on failure, and otherwise the list or a line saying that there is none. A failure stays within
 * this section, so the editor next to it remains usable.
 */
import { messageOf } from '../../../answers/messageOf.ts';
import { useRead } from '../../../requests/index.ts';
import { formatDateTime } from '../../../text/formatDateTime.ts';
import { InlineNotice, NoticeButton, Skeleton, StatusBadge } from '../../../ui/index.ts';

/** What CloudFront was told to fetch anew, the newest first. */
export function InvalidationHistory({ distributionId }: { distributionId: string }) {
  // The key must match the one that `useDistributionActions` names in `touches` when it creates an
  // invalidation; if they drifted apart, a new one would no longer be tied to this list.
  const reading = useRead({
    key: ['cloudFront', 'invalidations', distributionId],
    request: () => api.listInvalidations({ distributionId }),
    reason: 'Invalidation history could not be loaded',
    isGlobal: true,
    staleTime: 0,
  });
  // The rows keep the order of the answer, as nothing is sorted here. 'Completed' alone gets the
  // success badge; another status, or a missing one shown as 'Unknown', gets the warning badge.
  return (
    <section aria-labelledby="invalidations" className="flex min-w-0 flex-col gap-2 md:overflow-y-auto">
      <div>
        <h3 id="invalidations" className="font-medium">
          Invalidation history
        </h3>
        <p className="text-muted text-xs">Newest requests returned by CloudFront.</p>
      </div>
      {reading.isPending && <Skeleton className="h-16" />}
      {reading.isError && (
        <InlineNotice variant="warning" title="Some details are unavailable">
          {messageOf(reading.error, '')}
          <NoticeButton loading={reading.isFetching} onClick={() => reading.refetch()}>
            Try again
          </NoticeButton>
        </InlineNotice>
      )}
      {reading.isSuccess && !reading.data.invalidations.length && (
        <p className="text-muted">No invalidations found.</p>
      )}
      {reading.isSuccess && (
        <ul className="grid gap-2">
          {reading.data.invalidations.map(({ Id, Status, CreateTime }) => (
            <li key={Id} className="grid gap-1 rounded-md border border-line p-2.5 text-xs">
              <div className="flex flex-wrap items-center justify-between gap-1">
                <code className="wrap-anywhere select-text font-mono">{Id}</code>
                <StatusBadge variant={Status === 'Completed' ? 'success' : 'warning'} icon={false}>
                  {Status ?? 'Unknown'}
                </StatusBadge>
              </div>
              <span className="text-muted">
                {CreateTime ? formatDateTime(CreateTime) : 'Creation time unavailable'}
              </span>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
