/*
 * Shows one run from its comparison to its end, and lets it be canceled while it is active. The
 * status decides most of what appears: the cancel button, the progress of the latest batch, the
 * tone of an error and the list of failures. The counts of planned changes come from the plan,
 * those of finished work from the run itself.
 */
import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type { CrossProfileSyncRun } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { memo } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Alert, Badge, Button, mergeClassNames } from '../../ui/index.ts';
import { JobCard } from '../JobCard.tsx';
import { JobRoute } from '../JobRoute.tsx';
import { JobStatusIcon, jobStateTone } from '../JobStatusIcon.tsx';
import { RetainedFailures } from '../RetainedFailures.tsx';
import { useJobChange } from '../useJobChange.ts';
import { Warnings } from '../Warnings.tsx';
import { BatchProgress } from './BatchProgress.tsx';
import { syncRunsKey } from './useSyncs.ts';

/** A run as it stands. Drawn anew only when something of it has changed. */
export const RunCard = memo(Card);

/**
 * The memo around this compares the run by identity. An update has to arrive as a new object,
 * since one changed in place would not be drawn.
 */
function Card({ run }: { run: CrossProfileSyncRun }) {
  const { id, status, plan, relationship, createdAt, error } = run;
  const { run: change, isPending } = useJobChange(syncRunsKey);
  // Also sets the tone of an error: a warning while the run is still going, a failure once it has
  // ended.
  const isActive = isActiveJobState(status);
  // A run may come without its relationship. It then gets this general name and shows no route.
  const name = visibleName(relationship?.name ?? 'Earlier run');
  const time = formatDateTime(createdAt);
  // Progress is shown for the last of these jobs, and only if there is one, so the lookup of the
  // last id cannot come up empty. The wording follows the count: “1 transfer batch”, but “0
  // transfer batches”.
  const batches = run.childTransferJobIds.length;
  // Warnings the plan already holds are left out, and without a plan all of the run's own are
  // passed on. Retained failures need both a failed status and at least one failed object.
  return (
    <JobCard label={`${name}, ${time}`}>
      <div className="flex flex-wrap items-center gap-2">
        <JobStatusIcon status={status} />
        <span className="wrap-anywhere font-medium">{name}</span>
        <span className={mergeClassNames('font-medium', jobStateTone(status))}>{status}</span>
        <Badge variant="outline">{run.trigger}</Badge>
        <span className="text-muted text-xs">{time}</span>
        {isActive && (
          <Button
            variant="outline"
            size="sm"
            className="-my-1 ml-auto"
            aria-label={`Cancel: ${name}`}
            disabled={isPending || status === 'canceling'}
            onClick={({ currentTarget }) => {
              // The button is disabled while the request is pending and goes away once the run is
              // over, which would lose the keyboard focus. It is moved to the surrounding list
              // item first.
              currentTarget.closest('li')?.focus();
              void change(() => api.crossProfileSyncCancel(id), 'Sync not canceled');
            }}
          >
            Cancel
          </Button>
        )}
      </div>
      {relationship && <JobRoute {...relationship} />}
      <div className="text-xs">
        <p>
          {plan
            ? `${formatCount(plan.copyObjects)} new · ${formatCount(plan.updateObjects)} changed · ${formatCount(plan.deleteObjects)} planned deletes${plan.keptObjects ? ` · ${formatCount(plan.keptObjects)} left as changed at the destination` : ''}`
            : isActive && 'Preparing comparison…'}
        </p>
        <p className="text-muted">
          {formatCount(run.copiedObjects)} copied · {formatCount(run.deletedObjects)} deleted ·{' '}
          {formatCount(run.failedObjects)} failed · {batches} transfer {batches === 1 ? 'batch' : 'batches'}
        </p>
      </div>
      {status === 'syncing' && batches > 0 && <BatchProgress jobId={run.childTransferJobIds.at(-1)!} />}
      {error && <Alert variant={isActive ? 'warning' : 'destructive'}>{error}</Alert>}
      <Warnings texts={run.warnings.filter((text) => !plan?.warnings.includes(text))} most={3} />
      {status === 'failed' && run.failedObjects > 0 && (
        <RetainedFailures
          jobIds={run.childTransferJobIds}
          isActive={false}
          failedObjects={run.failedObjects}
        />
      )}
    </JobCard>
  );
}
