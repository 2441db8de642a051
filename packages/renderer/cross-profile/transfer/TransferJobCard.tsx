import { isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type {
  CrossProfileJobState,
  CrossProfileTransferJob,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { memo } from 'react';
import { formatCount } from '../../formatNumbers.ts';
import { Alert, Badge, ExactName, ItemName, Progress } from '../../ui/index.ts';
import { formatJobBytes } from '../formatJobBytes.ts';
import { JobActions } from './JobActions.tsx';
import { RetainedFailures } from './RetainedFailures.tsx';
import { TransferStatusIcon } from './TransferStatusIcon.tsx';

const titles = { copy: 'Copy', move: 'Move', 'migrate-bucket': 'Migrate Bucket' };

const barTones: Partial<Record<CrossProfileJobState, 'success' | 'danger'>> = {
  completed: 'success',
  'completed-with-errors': 'danger',
  failed: 'danger',
};

/** A transfer as it stands. Drawn anew only when something of it has changed. */
export const TransferJobCard = memo(Card);

function Card({ job }: { job: CrossProfileTransferJob }) {
  const { id, operation, status, source, destination, failedObjects, error, warnings } = job;
  const isActive = isActiveJobState(status);
  const from = `${source.bucket}/${source.prefix ?? ''}`;
  const to = `${destination.bucket}/${destination.objectKey ?? destination.prefix ?? ''}`;
  const title = `${titles[operation]} ${visibleName(from)} → ${visibleName(to)}`;
  return (
    <li
      aria-label={title}
      // The keyboard goes on from here when a button has done its work and is gone.
      tabIndex={-1}
      className="grid grid-cols-1 gap-2.5 rounded-md border border-line px-4 py-3 outline-none"
    >
      <div className="flex flex-wrap items-center gap-2">
        <TransferStatusIcon status={status} />
        <span className="font-medium">{titles[operation]}</span>
        <Badge variant="outline">{job.resolvedStrategy ?? job.requestedStrategy}</Badge>
        <Badge variant="secondary">{status}</Badge>
        <div className="-my-1 ml-auto flex min-h-compact flex-wrap justify-end gap-1.5">
          <JobActions job={job} title={title} />
        </div>
      </div>
      <p className="wrap-anywhere max-h-20 overflow-y-auto">
        <ExactName name={from} /> → <ExactName name={to} />
      </p>
      <Progress value={percentOf(job)} variant={barTones[status] ?? 'default'} aria-label="Progress" />
      <Figures job={job} />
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
      {warnings.slice(-2).map((warning) => (
        <p key={warning} className="wrap-anywhere select-text text-warning text-xs">
          {visibleText(warning)}
        </p>
      ))}
      {failedObjects > 0 && <RetainedFailures id={id} status={status} failedObjects={failedObjects} />}
    </li>
  );
}

function Figures({ job }: { job: CrossProfileTransferJob }) {
  const figures = {
    processed: formatCount(job.processedObjects),
    copied: formatCount(job.copiedObjects),
    skipped: formatCount(job.skippedObjects),
    deleted: formatCount(job.deletedObjects),
    failed: formatCount(job.failedObjects),
    transferred: formatJobBytes(job.transferredBytes),
  };
  return (
    <dl className="grid grid-cols-6 gap-2">
      {Object.entries(figures).map(([caption, figure]) => (
        <div key={caption} className="flex flex-col-reverse">
          <dt className="text-muted text-xs">{caption}</dt>
          <dd className="select-text whitespace-nowrap font-medium tabular-nums">{figure}</dd>
        </div>
      ))}
    </dl>
  );
}

function percentOf({ status, processedObjects, totalObjects }: CrossProfileTransferJob): number {
  if (totalObjects) return Math.min(100, (processedObjects / totalObjects) * 100);
  if (isActiveJobState(status)) return 35;
  return status.startsWith('completed') ? 100 : 0;
}
