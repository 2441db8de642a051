/*
 * Shows the plan for going back to a moment and lets the user confirm it or leave. The plan is
 * read on each visit, and until that reading is done there is nothing to confirm. Once there, it
 * feeds the summary, the consequences, the recovery drill and the list of changes, and the same
 * plan is handed to the caller on confirmation.
 */
import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import type { Moment } from '@corvane/bridge/history/timeTravel.ts';
import { FailureState } from '../../failures/index.ts';
import { Button, DialogBody, FramedDialogFooter, ObstacleButton, PageState } from '../../ui/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { useRestorePlan } from '../requests/useRestore.ts';
import { PlanConsequences } from './PlanConsequences.tsx';
import { PlannedChanges } from './PlannedChanges.tsx';
import { PlanSummary } from './PlanSummary.tsx';
import { RecoveryDrillBox } from './RecoveryDrillBox.tsx';

interface Props {
  moment: Moment;
  /** The plan was confirmed, and its costs are reviewed. */
  isPending: boolean;
  /**
   * Gets the very plan that was on screen, so that what is carried out is what the user has looked
   * through.
   */
  onConfirm: (plan: RestorePlan) => void;
  onLeave: () => void;
}

/**
 * Takes precedence over the truncation text when both apply, as narrowing the folder would not
 * help a read-only profile.
 */
const readOnlyObstacle = 'Read-only profile: restoring is disabled.';

/**
 * Shown for a plan that covers only part of the versions; the recovery drill is disabled for it
 * too.
 */
const truncationObstacle =
  'Restore is disabled because the version scan was truncated. Narrow the prefix (open Time Travel from inside a subfolder) and try again.';

/** What a restore will change, read anew for each visit, before the user confirms it. */
export function PlanStep({ moment, isPending, onConfirm, onLeave }: Props) {
  const isReadOnly = useReadOnlyProfileGuard();
  const reading = useRestorePlan(moment);
  // A plan from an earlier reading is dropped while a new one runs, for example after a retry.
  // That brings back the loading state and disables the confirm button.
  const plan = reading.isSuccess && !reading.isFetching ? reading.data : undefined;
  // False while there is no plan, because undefined === 0 fails and the second half is not
  // evaluated. With a plan, both counts must be 0: 0 restored and 3 deleted is still something to
  // confirm.
  const isNothing = plan?.restoreCount === 0 && plan.deleteCount === 0;
  return (
    <>
      <DialogBody className="flex flex-col gap-4">
        {isReadOnly && <ReadOnlyReason what="restoring" />}
        {plan ? (
          <>
            <PlanSummary moment={moment} plan={plan} />
            <PlanConsequences plan={plan} />
            <RecoveryDrillBox moment={moment} disabled={plan.truncated} />
            {isNothing ? (
              <p className="py-4 text-center text-muted">
                {plan.overwritten || plan.forgottenAfterDays !== undefined
                  ? 'Nothing else is different, so there is nothing to restore.'
                  : 'Live state already matches the snapshot — nothing to restore.'}
              </p>
            ) : (
              <PlannedChanges plan={plan} />
            )}
          </>
        ) : reading.isFetching ? (
          <PageState
            variant="loading"
            title="Comparing then and now…"
            description="All versions are looked at. Nothing is changed yet."
          />
        ) : (
          reading.error && (
            <FailureState
              title="Plan unavailable"
              error={reading.error}
              permission="s3:ListBucketVersions"
              onRetry={reading.refetch}
            />
          )
        )}
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" autoFocus disabled={isPending} onClick={onLeave}>
          Back
        </Button>
        <ObstacleButton
          variant="destructive"
          obstacle={isReadOnly ? readOnlyObstacle : plan?.truncated ? truncationObstacle : undefined}
          disabled={!plan || isNothing}
          loading={isPending}
          onClick={() => plan && onConfirm(plan)}
        >
          Confirm restore
        </ObstacleButton>
      </FramedDialogFooter>
    </>
  );
}
