/*
 * Draws one job as a card from the summary that the list already holds, and mounts the fuller
 * detail only while its section is open. The status picks the look of the badge and decides which
 * of the two buttons appear. A press only calls back to the parent, which holds the job and makes
 * the change; isHeld disables both buttons meanwhile.
 */
import type { BatchJobSummary } from '@corvane/bridge/bucket-settings/batchJobs.ts';
import { visibleText } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { formatDateTime } from '../../../text/formatDateTime.ts';
import { formatCount } from '../../../text/formatNumbers.ts';
import { Badge, type BadgeProps, Button, CollapsibleSection, ExactName } from '../../../ui/index.ts';
import { Fact, Facts } from '../../setting/Facts.tsx';
import { SettingCard } from '../../setting/SettingCard.tsx';
import { nameOfOperation } from '../batchOperations.ts';
import { BatchJobDetail } from './BatchJobDetail.tsx';

/**
 * A status that is missing here, such as Pausing, falls back to the "outline" look and still shows
 * under its own name.
 */
const statusLooks: Record<string, BadgeProps['variant']> = {
  Complete: 'default',
  Active: 'default',
  Ready: 'default',
  Failed: 'destructive',
  Cancelled: 'destructive',
  New: 'secondary',
  Preparing: 'secondary',
  Suspended: 'secondary',
};
/**
 * Anchored at both ends, so the whole status has to match: Active can be ended, Cancelled and
 * Complete cannot. Suspended matches too, which puts Confirm and Cancel side by side.
 */
const canEnd = /^(New|Preparing|Active|Suspended)$/;

interface Props {
  job: BatchJobSummary;
  region: string;
  /** A job is being changed, or none may be. */
  isHeld: boolean;
  onConfirm: () => void;
  onEnd: () => void;
}

/** A job: what it does, how far it is, and what can be done with it. */
export function BatchJobCard({ job, region, isHeld, onConfirm, onEnd }: Props) {
  const { jobId, status, description, operation, progressSummary, creationTime } = job;
  // Also gates the mounting of BatchJobDetail, whose hook reads the job: a closed card asks for no
  // detail, however many cards are drawn.
  const [isOpen, setOpen] = useState(false);
  // Short form for the title and the button labels, where it tells the buttons of different cards
  // apart. The detail is still read with the full id.
  const name = `${jobId.slice(0, 16)}...`;
  return (
    <SettingCard
      name={<ExactName name={name} />}
      badges={
        <>
          <Badge variant={statusLooks[status] ?? 'outline'}>{status}</Badge>
          {operation && <Badge variant="outline">{nameOfOperation(operation)}</Badge>}
        </>
      }
      actions={
        <>
          {status === 'Suspended' && (
            <Button
              variant="outline"
              size="sm"
              aria-label={`Confirm job ${name}`}
              disabled={isHeld}
              onClick={onConfirm}
            >
              Confirm
            </Button>
          )}
          {canEnd.test(status) && (
            <Button
              variant="outline"
              size="sm"
              className="text-danger"
              aria-label={`Cancel job ${name}`}
              disabled={isHeld}
              onClick={onEnd}
            >
              Cancel
            </Button>
          )}
        </>
      }
    >
      {description && <p>{visibleText(description)}</p>}
      <Facts>
        {progressSummary && (
          <Fact name="Tasks">
            {formatCount(progressSummary.totalNumberOfTasks ?? 0)} total,{' '}
            {formatCount(progressSummary.numberOfTasksSucceeded ?? 0)} succeeded,{' '}
            {formatCount(progressSummary.numberOfTasksFailed ?? 0)} failed
          </Fact>
        )}
        <Fact name="Created">{creationTime ? formatDateTime(creationTime) : '—'}</Fact>
      </Facts>
      <CollapsibleSection title="Job detail" open={isOpen} onOpenChange={setOpen}>
        {isOpen && <BatchJobDetail region={region} jobId={jobId} />}
      </CollapsibleSection>
    </SettingCard>
  );
}
