/*
 * Turns a finished comparison into a report: whether it may be applied, what it would delete, the
 * totals, and a short list of single changes. The totals come from the plan's own counts, while
 * the list is drawn from its sample, so the two need not add up. Nothing is fetched or changed
 * here.
 */
import type {
  CrossProfileSyncInput,
  CrossProfileSyncPlan,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Alert, Badge, ExactName, InlineNotice } from '../../ui/index.ts';
import { Figures } from '../Figures.tsx';
import { formatJobBytes } from '../formatJobBytes.ts';
import { Warnings } from '../Warnings.tsx';
import { describeDeletionLimits, describeDeletions } from './describeDeletions.ts';
import { describeEdits } from './describeEdits.ts';

interface Props {
  plan: CrossProfileSyncPlan;
  /**
   * The policy the plan was compared with, which the form takes from the checked input and not
   * from its current fields. It may be absent, in which case an empty policy is described.
   */
  deletePolicy: CrossProfileSyncInput['deletePolicy'];
}

/**
 * Limits the list of single changes only. The figures above it still count everything in the plan.
 */
const mostShown = 50;

/** What a run would do now, beginning with what it would delete. */
export function PlanReport({ plan, deletePolicy = {} }: Props) {
  const { canApply, blockers, deleteObjects, sample, warnings } = plan;
  // An empty result leaves the notice out. When there is one, it is a warning if the plan counts
  // edited objects and plain information otherwise.
  const edits = describeEdits(plan);
  const isDeletion = ({ action }: (typeof sample)[number]) => action === 'delete';
  // Deletions go first so that the cut drops other changes before it drops a deletion. With 60
  // sampled entries of which the last 5 are deletions, the list shows those 5 and then the first
  // 45 others. Within each group the sample's order stays.
  const shown = [...sample.filter(isDeletion), ...sample.filter((entry) => !isDeletion(entry))].slice(
    0,
    mostShown,
  );
  // Blockers are shown in place of the go-ahead, and the notice about deletions appears only for a
  // plan that can be applied and deletes at least one object.
  return (
    <div className="grid grid-cols-1 gap-3">
      {canApply ? (
        <p role="status" className="text-success">
          Plan is within configured guardrails.
        </p>
      ) : (
        <Alert variant="destructive" title="Plan is blocked">
          {blockers.map((blocker) => (
            <p key={blocker}>{blocker}</p>
          ))}
        </Alert>
      )}
      {canApply && deleteObjects > 0 && (
        <InlineNotice variant="warning" title={describeDeletions(plan)}>
          {describeDeletionLimits(deletePolicy)}
        </InlineNotice>
      )}
      {edits && <InlineNotice variant={plan.editedObjects ? 'warning' : 'info'}>{edits}</InlineNotice>}
      <Figures
        figures={{
          source: plan.sourceObjects,
          destination: plan.destinationObjects,
          matched: plan.matchedObjects,
          new: plan.copyObjects,
          changed: plan.updateObjects,
          delete: deleteObjects,
        }}
      />
      <p className="text-muted text-xs">
        Copy {formatJobBytes(plan.copyBytes)} · delete {formatJobBytes(plan.deleteBytes)} · scanned{' '}
        {formatCount(plan.scannedObjects)} relative keys
      </p>
      {shown.length > 0 && (
        <ul
          aria-label="Planned changes"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keyboard
          tabIndex={0}
          className="max-h-48 overflow-y-auto rounded-md border border-line bg-canvas"
        >
          {shown.map(({ action, relativeKey }) => (
            <li key={relativeKey} className="flex gap-2 border-line px-3 py-1.5 text-xs not-last:border-b">
              <Badge variant={action === 'delete' ? 'destructive' : 'outline'}>{action}</Badge>
              <span className="wrap-anywhere min-w-0">
                <ExactName name={relativeKey} />
              </span>
            </li>
          ))}
        </ul>
      )}
      <Warnings texts={warnings} />
    </div>
  );
}
