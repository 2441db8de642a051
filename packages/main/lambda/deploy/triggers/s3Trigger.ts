/*
 * Makes a bucket notify the function directly, and holds the notification editing that the other
 * triggers share. Each change goes through changeNotifications, which pairs an edit with an undo
 * that works on the configuration it is handed at rollback, not on a saved copy.
 * routeNotifications plans the route inside the edit and keeps that plan for the undo.
 */
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import { editNotifications } from '../../../bucket-settings/index.ts';
import { hasCode } from '../../../errors/awsErrors.ts';
import type { DeployRun } from '../deployRun.ts';
import { withDestinationValidationRetry } from '../retries.ts';
import { addInvokePermission } from './invokePermission.ts';
import { planRoute, type RouteChange, withoutRoute } from './notificationRoutes.ts';

/** Lets the bucket call the function itself. */
export async function wireS3Trigger(run: DeployRun): Promise<void> {
  const { bucketArn, accountId, notificationId } = run.names;
  const caller = { principal: 's3.amazonaws.com', sourceArn: bucketArn, sourceAccount: accountId };
  // S3 checks that it may invoke the function when the notification is saved, so the permission
  // has to come first.
  await addInvokePermission(run, caller);
  run.step('trigger', 'in_progress', 'Configuring S3 event notification...');
  await routeNotifications(run);
  run.triggerResources.notificationId = notificationId;
  run.step('trigger', 'completed', 'S3 notification configured');
}

/** Adds the function's own notification to those of the bucket, as they are at that moment. */
export async function routeNotifications(run: DeployRun): Promise<void> {
  let change: RouteChange | undefined;
  await changeNotifications(run, {
    edit(found) {
      const plan = planRoute(found, run.params, run.names);
      // Throws from within the edit, before a configuration is returned, so a conflicting route is
      // not written.
      refuseConflicts(run, plan.blocking);
      // planRoute returns the very object it was given when the route is already in place. The
      // change then stays unset and the undo leaves the bucket as it is. A plan from an earlier
      // attempt survives a retry that finds its route made.
      if (plan.after !== found) change = plan.change;
      return plan.after;
    },
    undo: (found) => (change ? withoutRoute(found, change) : found),
  });
}

/**
 * S3 replaces the whole notification configuration on a write, so an edit must return everything
 * that is to stay, not just its own part.
 */
type Edit = (found: NotificationConfiguration) => NotificationConfiguration;

/** Changes the bucket's notifications, and remembers how to take that back without touching what others change. */
export async function changeNotifications(run: DeployRun, { edit, undo }: { edit: Edit; undo: Edit }) {
  const { bucketName } = run.params;
  const change = (how: Edit) => editNotifications(() => run.clients.s3, bucketName, how);
  await run.change<true>({
    async send() {
      await withDestinationValidationRetry(run, () => change(edit)).catch((error) => {
        // S3 has taken the change, and will tell of it in a while.
        if (!hasCode(error, 'NotToldYet')) throw error;
      });
      return true;
    },
    undo: () => ({
      label: 'restore bucket notifications',
      type: 'trigger',
      identifier: `s3://${bucketName}`,
      run: () => change(undo),
    }),
  });
}

function refuseConflicts(
  { params, names }: DeployRun,
  conflicts: ReturnType<typeof planRoute>['blocking'],
): void {
  if (conflicts.length === 0) return;
  const isQueue = params.triggerMode === 'sqs';
  const { notificationId } = names;
  const [first] = conflicts;
  // One conflict in the same list under the function's own notification id means that the id is
  // taken by another destination, which earns a more exact message than the list of ids below.
  const isTaken =
    conflicts.length === 1 && first!.id === notificationId && first!.kind === (isQueue ? 'sqs' : 'lambda');
  if (isTaken) {
    const other = isQueue ? 'already sends events to another queue' : 'already invokes another function';
    throw new Error(`S3 notification ${notificationId} ${other} (${first!.functionArn}); remove it first.`);
  }
  const ids = conflicts.map(({ id }) => id).join(', ');
  throw new Error(
    isQueue
      ? `S3 notification conflicts with: ${ids}`
      : `S3 trigger conflicts with existing notification(s): ${ids}`,
  );
}
