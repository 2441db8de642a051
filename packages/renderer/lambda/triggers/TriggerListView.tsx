/*
 * Lists what the events of a bucket start: functions called directly, and routes through SQS, SNS
 * or EventBridge. The direct triggers come first, and their loading or failure takes over the
 * whole view. The routes may still be loading or be partly unchecked, which is shown beside what
 * is already known. Choosing an action on a direct trigger passes its name and the trigger to
 * `onShow`; other routes can be looked at but not changed here.
 */
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { SquareFunction } from 'lucide-react';
import { explainFailure } from '../../failures/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, InlineNotice, NoticeButton, PageState, Spinner } from '../../ui/index.ts';
import { DirectTriggerCard } from './DirectTriggerCard.tsx';
import { EventRouteCard } from './EventRouteCard.tsx';
import { useBucketTriggers } from './useBucketTriggers.ts';

interface Props {
  bucketName: string;
  /**
   * The names must match the keys of `views` in LambdaTriggersDialog, which picks the component by
   * them.
   */
  onShow: (view: 'code' | 'edit' | 'delete', trigger: DirectTrigger) => void;
}

/** All that a bucket's events start. */
export function TriggerListView({ bucketName, onShow }: Props) {
  const read = useBucketTriggers(bucketName);
  // `direct` is the state of the reading and `triggers` its list. The routes have their own
  // loading flag and warnings, so a slow or failed check of them does not hide the direct
  // triggers.
  const { direct, triggers, eventRoutes, routeWarnings, lambdaTargets, areRoutesLoading, refetch } = read;
  if (direct.isPending) return <PageState variant="loading" title="Reading the triggers…" />;
  // Tested before anything is counted, so that a failed reading does not pass for a bucket without
  // triggers.
  if (direct.error) {
    return (
      <InlineNotice variant="danger" title="Couldn't read this bucket's triggers">
        {explainFailure(direct.error, undefined, 's3:GetBucketNotification')}
        <NoticeButton loading={direct.isFetching} onClick={refetch}>
          Try again
        </NoticeButton>
      </InlineNotice>
    );
  }
  // Direct triggers and routes count together: two triggers and one route give "3 triggers".
  const count = triggers.length + eventRoutes.length;
  // A count of zero proves nothing while routes are being checked or a warning is present.
  // "Nothing runs" may be claimed when both are ruled out.
  const isComplete = !areRoutesLoading && routeWarnings.length === 0;
  if (count === 0 && isComplete) {
    return (
      <PageState
        variant="empty"
        icon={<SquareFunction />}
        title="No Lambda Triggers"
        description="Nothing runs when objects in this bucket change. Use the Lambda Builder to create a trigger."
      />
    );
  }
  // Also reached with a count of zero, if the routes are still loading or a warning came back. The
  // header with Refresh is then absent, which is why the warning gets its own "Try again" in that
  // case. A trigger without an id is keyed by its position. `target` is undefined if
  // `lambdaTargets` has no entry with the function's ARN. The heading over the direct triggers
  // appears when there are routes to tell them from.
  return (
    <div className="grid gap-4">
      {count > 0 && (
        <header className="flex items-center justify-between">
          <span role="status" className="text-muted tabular-nums">
            {formatCount(count)} trigger{count !== 1 && 's'}
          </span>
          <Button variant="outline" size="sm" onClick={refetch}>
            Refresh
          </Button>
        </header>
      )}
      {routeWarnings.length > 0 && (
        <InlineNotice variant="warning" title="Some routes couldn't be checked">
          <ul className="list-disc pl-4">
            {routeWarnings.map((warning) => (
              <li key={warning}>{warning}</li>
            ))}
          </ul>
          {count === 0 && <NoticeButton onClick={refetch}>Try again</NoticeButton>}
        </InlineNotice>
      )}
      {areRoutesLoading && (
        <p role="status" className="flex items-center gap-2 text-muted text-sm">
          <Spinner />
          Checking SQS, SNS and EventBridge routes…
        </p>
      )}
      {count === 0 && (
        <p className="text-muted">
          {areRoutesLoading
            ? 'No direct Lambda triggers. Still checking for SQS, SNS and EventBridge routes.'
            : "No direct Lambda triggers. Other routes couldn't all be checked, so something else may still run on this bucket's events."}
        </p>
      )}
      {triggers.length > 0 && (
        <section className="grid gap-2">
          {eventRoutes.length > 0 && <h3 className="font-medium">Direct S3 → Lambda</h3>}
          <ul aria-label="Direct triggers" className="grid gap-3">
            {triggers.map((trigger, index) => (
              <DirectTriggerCard
                key={trigger.id || index}
                trigger={trigger}
                target={lambdaTargets.find(({ functionArn }) => functionArn === trigger.functionArn)}
                onShow={(view) => onShow(view, trigger)}
              />
            ))}
          </ul>
        </section>
      )}
      {eventRoutes.length > 0 && (
        <section className="grid gap-2">
          <h3 className="font-medium">Through SQS, SNS or EventBridge</h3>
          <p className="text-muted text-xs">
            Shown so you can see everything this bucket runs. Change these in the Lambda Builder or the AWS
            console.
          </p>
          <ul aria-label="Other routes" className="grid gap-3">
            {eventRoutes.map((route) => (
              <EventRouteCard key={`${route.kind} ${route.id} ${route.destinationArn}`} route={route} />
            ))}
          </ul>
        </section>
      )}
    </div>
  );
}
