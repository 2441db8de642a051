/*
 * Lays out the review of a deployment before it starts: blockers first, then warnings, replaced
 * triggers, the choice about a used queue, and the full plan. The component holds no state; the
 * review, the loading flag and the purge choice come from the parent, and changes go back through
 * the two callbacks. The parts below the panel take a `DeploymentReview`, so they can be rendered
 * only once `review.success` has narrowed the answer.
 */
import type { DeploymentReview } from '@corvane/bridge/lambda/deploymentReview.ts';
import { Button, CollapsibleSection, InlineNotice, OptionCard } from '../../ui/index.ts';
import { roleActionLabel } from '../roles/roleChoice.ts';
import type { ReviewAnswer } from './useDeployment.ts';

interface Props {
  /**
   * Undefined as long as there is no answer. Otherwise `success` tells a review from a failure
   * with an `error`.
   */
  review: ReviewAnswer | undefined;
  isLoading: boolean;
  /**
   * Cannot be triggered from the button while `isLoading` is true, which keeps refreshes from
   * overlapping.
   */
  onRefresh: () => void;
  /** Whether messages that wait in a queue from before are thrown away. */
  purgesQueue: boolean;
  /**
   * Receives the new state of the checkbox. The parent has to store it and pass it back as
   * `purgesQueue`, or the box does not change.
   */
  onPurgeQueue: (purges: boolean) => void;
}

/** What a deployment is going to make and change, read without changing anything. */
export function DeploymentPreflightPanel({ review, isLoading, onRefresh, purgesQueue, onPurgeQueue }: Props) {
  // The order of the cases matters. A successful review is tested first and so stays in sight
  // during a refresh, whereas a failed one gives way to the "Inspecting" text. That text also
  // stands when nothing has been loaded yet, so the error case can rely on `review` being there.
  return (
    <section className="grid gap-3">
      <header className="flex items-center justify-between gap-3">
        <h3 className="font-medium text-sm">Deployment Preflight</h3>
        <Button variant="outline" size="sm" disabled={isLoading} onClick={onRefresh}>
          {isLoading ? 'Checking…' : 'Refresh'}
        </Button>
      </header>
      {review?.success ? (
        <>
          {review.blockers.length > 0 && (
            <InlineNotice variant="danger" title="This cannot be deployed as it stands">
              {review.blockers.map((blocker) => (
                <p key={blocker}>{blocker}</p>
              ))}
            </InlineNotice>
          )}
          {review.warnings.length > 0 && (
            <InlineNotice variant="warning" title="Before you deploy">
              {review.warnings.map((warning) => (
                <p key={warning}>{warning}</p>
              ))}
              {review.role.permissionCheck?.status === 'missing' && (
                <p>
                  Missing permissions do not block the deployment: add them to the role in IAM, now or later.
                </p>
              )}
            </InlineNotice>
          )}
          {review.blockers.length === 0 && review.trigger.wouldReplaceExisting && (
            <ReplacedTriggers conflicts={review.trigger.conflicts} />
          )}
          <LeftoverQueue review={review} purgesQueue={purgesQueue} onPurgeQueue={onPurgeQueue} />
          <Plan review={review} />
        </>
      ) : isLoading || !review ? (
        <p className="text-muted text-sm">Inspecting AWS resources…</p>
      ) : (
        <InlineNotice variant="danger">{review.error || 'Preflight has not run.'}</InlineNotice>
      )}
    </section>
  );
}

/**
 * Rendered only when there are no blockers, since a deployment that cannot go ahead replaces
 * nothing. Each line shows a trigger's id and the function it calls now.
 */
function ReplacedTriggers({ conflicts }: Pick<DeploymentReview['trigger'], 'conflicts'>) {
  return (
    <InlineNotice
      variant="warning"
      title="The existing trigger for this function will be replaced transactionally."
    >
      {conflicts.map(({ id, functionArn }) => (
        <p key={id}>
          {id} → {functionArn}
        </p>
      ))}
    </InlineNotice>
  );
}

/**
 * Shows the plan in full, the short facts as a list and the rest as JSON in sections that fold.
 * The permission list appears for an existing role, which the user has to equip. A simulation with
 * status `ok` is confirmed here, `missing` is dealt with among the warnings of the panel, and
 * without a check nothing is claimed.
 */
function Plan({ review }: { review: DeploymentReview }) {
  const { plan, role } = review;
  // The variable names become the keys of the printed JSON through the shorthand below, so
  // renaming one changes what the user reads. That is why `managedPolicies` gets its longer name
  // here.
  const { inlinePolicy, managedPolicies: attachedManagedPolicies, invokePermission } = plan;
  return (
    <section aria-label="Complete deployment review" className="grid gap-3 rounded-md border border-line p-4">
      <dl className="grid @2xl:grid-cols-2 gap-x-6 gap-y-2 text-sm [&_dd]:select-text [&_dd]:wrap-anywhere [&_dt]:text-muted [&_dt]:text-xs">
        <Fact name="Function action" value={review.function.action === 'create' ? 'Create' : 'Update'} />
        <Fact name="IAM role action" value={roleActionLabel(role)} />
        <Fact name="Account" value={`${plan.accountId} · ${plan.region}`} />
        <Fact name="Role" value={`${plan.roleName} · ${plan.roleAction}`} />
        <Fact name="Signed in as" value={plan.principal} />
      </dl>
      {role.source === 'existing' && role.requirements && (
        <div className="text-sm">
          <p>The function needs these permissions from the role that you chose:</p>
          <ul className="list-disc pl-5 text-muted text-xs">
            {role.requirements.map(({ id, label, actions }) => (
              <li key={id} className="wrap-anywhere">
                {label}: {actions.join(', ')}
              </li>
            ))}
          </ul>
          {role.permissionCheck?.status === 'ok' && (
            <p>Permission simulation: the role allows all of them.</p>
          )}
        </div>
      )}
      <Details
        defaultOpen
        title={`IAM changes — ${plan.inlinePolicyAction}`}
        value={{ inlinePolicy, attachedManagedPolicies, invokePermission }}
      />
      <Details title="S3 notification before and after" value={plan.notifications} />
      <Details
        title="Trigger resources and function configuration"
        value={{ triggerResources: plan.triggerResources, configuration: plan.configuration }}
      />
      <CollapsibleSection defaultOpen title="Rollback and cleanup plan">
        <ul className="list-disc pl-9 text-sm">
          {plan.rollback.map((text) => (
            <li key={text}>{text}</li>
          ))}
        </ul>
      </CollapsibleSection>
      <p className="text-muted text-xs">
        Review expires after five minutes. Changes to this configuration, AWS resources or the signed-in
        session require a fresh review.
      </p>
    </section>
  );
}

/**
 * Has no classes of its own: the `[&_dt]` and `[&_dd]` selectors of the surrounding list style it,
 * so it has to stay inside that list.
 */
function Fact({ name, value }: { name: string; value: string }) {
  return (
    <div>
      <dt>{name}</dt>
      <dd>{value}</dd>
    </div>
  );
}

/**
 * Prints with two blanks of indent. `JSON.stringify` leaves out keys whose value is `undefined`
 * but writes `null`, so an absent part vanishes from the text and an explicit `null` stays
 * visible.
 */
function Details({ title, value, defaultOpen }: { title: string; value: object; defaultOpen?: boolean }) {
  return (
    <CollapsibleSection title={title} defaultOpen={defaultOpen}>
      <pre className="wrap-anywhere max-h-80 select-text overflow-y-auto whitespace-pre-wrap rounded-md bg-canvas p-3 font-mono text-xs">
        {JSON.stringify(value, null, 2)}
      </pre>
    </CollapsibleSection>
  );
}

/**
 * Replaces the `review` of the panel, which may be undefined or a failure, with one that has
 * succeeded, so that the plan can be read without another test.
 */
type QueueProps = Pick<Props, 'purgesQueue' | 'onPurgeQueue'> & { review: DeploymentReview };

/** What waits in the queue stands among the warnings. It is not thrown away while something else may read it. */
function LeftoverQueue({ review, purgesQueue, onPurgeQueue }: QueueProps) {
  // Without a queue in the plan, the empty object makes `leftover` undefined in place of throwing.
  const { leftover } = review.plan.triggerResources.queue ?? {};
  // Leftover messages with no other consumer bring up the checkbox. With `otherConsumer` set, or
  // nothing left over, there is no choice to offer.
  if (!leftover || leftover.otherConsumer) return null;
  return <OptionCard label="Purge queue first" checked={purgesQueue} onChange={onPurgeQueue} />;
}
