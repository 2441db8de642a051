/*
 * Draws one transfer job as a card: its state, route, progress, figures, errors and the actions it
 * allows. All of it is derived from the job passed in, without state of its own. The title built
 * here names the card and is passed to the action buttons, so that buttons with the same word can
 * be told apart by their spoken names.
 */
import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { memo } from 'react';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Alert, Badge, ItemName } from '../../ui/index.ts';
import { Figures } from '../Figures.tsx';
import { formatJobBytes } from '../formatJobBytes.ts';
import { JobCard } from '../JobCard.tsx';
import { JobProgress } from '../JobProgress.tsx';
import { JobRoute } from '../JobRoute.tsx';
import { JobStatusIcon } from '../JobStatusIcon.tsx';
import { RetainedFailures } from '../RetainedFailures.tsx';
import { Warnings } from '../Warnings.tsx';
import { JobActions } from './JobActions.tsx';

const titles = { copy: 'Copy', move: 'Move', 'migrate-bucket': 'Migrate Bucket' };

/** A transfer as it stands. Drawn anew only when something of it has changed. */
export const TransferJobCard = memo(Card);

/**
 * Wrapped in memo above, which compares the job by reference. A job must therefore be replaced by
 * a new object when it changes; one altered in place would leave the card as it was.
 */
function Card({ job }: { job: CrossProfileTransferJob }) {
  const { id, operation, status, source, destination, totalObjects, failedObjects, error, warnings } = job;
  // Decides two things below: whether the line for the current object is kept, and whether an
  // error is shown as a warning, because the job is still going, or as a failure.
  const isActive = isActiveJobState(status);
  // Without a prefix the slash stays, so a whole bucket "photos" reads "photos/".
  const from = `${source.bucket}/${source.prefix ?? ''}`;
  // An exact object key wins over the prefix, as it replaces it: with prefix "archive/" and key
  // "copy/a.txt", bucket "b" gives "b/copy/a.txt".
  const to = `${destination.bucket}/${destination.objectKey ?? destination.prefix ?? ''}`;
  const title = `${titles[operation]} ${visibleName(from)} → ${visibleName(to)}`;
  // The badge shows the requested strategy until a resolved one is known. The total is compared
  // with undefined, so a count of 0 is still shown, while a total not yet known is left out.
  // Failures are asked for by job id and appear from the first failed object on.
  return (
    <JobCard label={title}>
      <div className="flex flex-wrap items-center gap-2">
        <JobStatusIcon status={status} />
        <span className="font-medium">{titles[operation]}</span>
        <Badge variant="outline">{job.resolvedStrategy ?? job.requestedStrategy}</Badge>
        <Badge variant="secondary">{status}</Badge>
        {totalObjects !== undefined && (
          <span className="text-muted text-xs">{pluralizeCount(totalObjects, 'selected object')}</span>
        )}
        <div className="-my-1 ml-auto flex min-h-compact flex-wrap justify-end gap-1.5">
          <JobActions job={job} title={title} />
        </div>
      </div>
      <JobRoute source={source} destination={destination} />
      <JobProgress job={job} />
      <Figures
        figures={{
          processed: job.processedObjects,
          copied: job.copiedObjects,
          skipped: job.skippedObjects,
          deleted: job.deletedObjects,
          failed: job.failedObjects,
          transferred: formatJobBytes(job.transferredBytes),
        }}
      />
      {isActive && (
        // Its line stays between two objects.
        <div className="flex min-h-4 gap-1 text-muted text-xs">
          {job.currentKey && (
            <>
              Current:
              <span className="min-w-0 flex-1">
                <ItemName name={job.currentKey} />
              </span>
            </>
          )}
        </div>
      )}
      {job.managedJobId && (
        <p className="select-text text-muted text-xs">AWS Batch job: {job.managedJobId}</p>
      )}
      {error && <Alert variant={isActive ? 'warning' : 'destructive'}>{error}</Alert>}
      <Warnings texts={warnings} most={2} />
      {failedObjects > 0 && (
        <RetainedFailures jobIds={[id]} isActive={isActive} failedObjects={failedObjects} />
      )}
    </JobCard>
  );
}
