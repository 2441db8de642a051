/*
 * Draws one saved relationship and offers to run, edit, pause or delete it. Running and editing
 * are left to the owner through callbacks, while pausing and deleting call the bridge from here.
 * Both of these go through one shared change hook, so while either is under way the buttons for
 * both are disabled.
 */
import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Trash2 } from 'lucide-react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import { Alert, askToConfirm, Badge, Button, IconButton } from '../../ui/index.ts';
import { JobCard } from '../JobCard.tsx';
import { JobRoute } from '../JobRoute.tsx';
import { jobStateTone } from '../JobStatusIcon.tsx';
import { useJobChange } from '../useJobChange.ts';
import { describeDeletionLimits } from './describeDeletions.ts';
import { relationshipsKey } from './useSyncs.ts';

interface Props {
  /**
   * Takes the place of the stored last error while it is set, so one failure is shown at a time.
   */
  relationship: CrossProfileSyncRelationship;
  /** Why it did not run when it was to. */
  problem: { title: string; message: string } | undefined;
  isComparing: boolean;
  /**
   * Kept apart from the comparing flag because a comparison for one card also blocks running the
   * others, while only its own card shows the progress.
   */
  canRun: boolean;
  onRun: () => void;
  onEdit: () => void;
}

/** A saved relationship: what it keeps alike, how it went last, and what can be done with it. */
export function RelationshipCard({ relationship, problem, isComparing, canRun, onRun, onEdit }: Props) {
  const { id, mode, enabled, scheduleMinutes, lastRunAt, lastRunStatus, lastError, nextRunAt } = relationship;
  // Used for display and labels only. What is sent when the schedule is switched is the
  // relationship itself, with its name as stored.
  const name = visibleName(relationship.name);
  // The key names the list of relationships as what these changes affect. Run and edit are not
  // held back by the pending flag.
  const { run: change, isPending } = useJobChange(relationshipsKey);
  // Names what the button will do, the opposite of the current state: an enabled schedule offers
  // to pause. The button appears only if a cadence is set, so a relationship run by hand has none.
  const schedule = enabled ? 'Pause schedule' : 'Resume schedule';
  const remove = async () => {
    const isSure = await askToConfirm({
      title: `Delete sync relationship “${name}”?`,
      message: 'Run history will be retained.',
      confirmLabel: 'Delete',
    });
    // Declining the question ends here without a request. The text is the title for a failed
    // deletion.
    if (isSure) await change(() => api.crossProfileSyncDeleteProfile(id), 'Relationship not deleted');
  };
  // Switching the schedule saves the whole relationship again with just the enabled flag turned
  // round, so the cadence survives a pause. With a cadence of 60 the card shows “every 60m” while
  // enabled and drops that badge when paused, yet still offers to resume.
  return (
    <JobCard label={name}>
      <div className="flex flex-wrap items-center gap-2">
        <span className="wrap-anywhere font-medium">{name}</span>
        <Badge variant="secondary">{mode}</Badge>
        <Badge variant="outline">{relationship.strategy}</Badge>
        {enabled && <Badge variant="outline">every {scheduleMinutes}m</Badge>}
        <div className="-my-1 ml-auto flex flex-wrap justify-end gap-1.5">
          <Button
            variant="outline"
            size="sm"
            aria-label={`Compare & run: ${name}`}
            disabled={!canRun}
            loading={isComparing}
            loadingText="Comparing…"
            onClick={onRun}
          >
            Compare & run
          </Button>
          <Button variant="outline" size="sm" aria-label={`Edit: ${name}`} onClick={onEdit}>
            Edit
          </Button>
          {scheduleMinutes !== undefined && (
            <Button
              variant="outline"
              size="sm"
              aria-label={`${schedule}: ${name}`}
              disabled={isPending}
              onClick={() =>
                change(
                  () => api.crossProfileSyncSaveProfile({ ...relationship, enabled: !enabled }),
                  'Schedule not updated',
                )
              }
            >
              {schedule}
            </Button>
          )}
          <IconButton compact label={`Delete ${name}`} disabled={isPending} onClick={remove}>
            <Trash2 />
          </IconButton>
        </div>
      </div>
      <JobRoute source={relationship.source} destination={relationship.destination} />
      <div className="text-muted text-xs empty:hidden">
        {mode === 'mirror' && <p>{describeDeletionLimits(relationship.deletePolicy)}</p>}
        {lastRunAt && lastRunStatus && (
          <p className={jobStateTone(lastRunStatus)}>
            Last run {formatDateTime(lastRunAt)} · {lastRunStatus}
          </p>
        )}
        {nextRunAt && <p>Next run {formatDateTime(nextRunAt)}</p>}
      </div>
      {problem ? (
        <Alert variant="destructive" title={problem.title}>
          {problem.message}
        </Alert>
      ) : (
        lastError && <Alert variant="destructive">{lastError}</Alert>
      )}
    </JobCard>
  );
}
