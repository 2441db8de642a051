/*
 * Works out how the bucket's events would reach the function in each trigger mode, and collects
 * what must stop the deploy. After the search for double routes, planTrigger takes one of two
 * ways: planRuleTrigger for EventBridge, or a bucket notification for direct S3 and SQS, with
 * planQueues adding the queues for SQS. Each way returns the notification configuration as it
 * would be afterwards, along with a snapshot of what was read.
 */
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import type {
  DeploymentPlan,
  DeploymentReview,
  PlannedTriggerResources,
} from '@corvane/bridge/lambda/deploymentReview.ts';
import { describeNotificationConflict } from '../../notifications/notificationConflicts.ts';
import { eventBridgeDetailTypes } from '../../trigger-modes/eventBridgePattern.ts';
import { isOfFunction, targetId } from '../deployNames.ts';
import { planRule, readRule } from '../triggers/eventBridgeRule.ts';
import { planRoute } from '../triggers/notificationRoutes.ts';
import { findDoubleRoutes } from './doubleRoutes.ts';
import { planQueues } from './planQueues.ts';
import type { ReviewState } from './reviewState.ts';

interface TriggerPlan {
  told: DeploymentReview['trigger'];
  /**
   * The bucket's whole notification configuration as it would be after the deploy, not just the
   * part that is added.
   */
  after: NotificationConfiguration;
  invokePermission: DeploymentPlan['invokePermission'];
  resources: PlannedTriggerResources;
  /** Whether messages are thrown away that no function has read. */
  purges: boolean;
  warnings: string[];
  blockers: string[];
  /**
   * What was read from AWS for this trigger, for the digest. It stays null for a direct S3
   * trigger, as the notifications enter the digest on their own.
   */
  snapshot: unknown;
}

/** Tells how the bucket's events will reach the function, and what stands in their way. */
export async function planTrigger(
  state: ReviewState,
  before: NotificationConfiguration,
): Promise<TriggerPlan> {
  const { params, clients, names } = state;
  const { triggerMode: mode = 's3' } = params;
  const told = {
    mode,
    conflicts: [],
    wouldReplaceExisting: false,
    eventBridgeEnabled: before.EventBridgeConfiguration !== undefined,
  };
  const doubled = await findDoubleRoutes(clients, params, names, before);
  // Defaults that are spread first, so that what a mode returns later overrides them. A direct S3
  // trigger keeps all four, and an EventBridge trigger keeps purges and warnings.
  const nothingElse = { resources: {}, purges: false, warnings: [], snapshot: null };
  if (mode === 'eventbridge')
    return { ...nothingElse, told, ...(await planRuleTrigger(state, before, doubled)) };

  // All conflicts are told to the user, but only the blocking ones become blockers. Whether
  // something would be replaced is judged by identity further down, so planRoute has to hand back
  // the same before object when it changes nothing.
  const { after, conflicts, blocking } = planRoute(before, params, names);
  const inTheWay = blocking.map(
    (conflict) =>
      `Notification ${describeNotificationConflict(conflict)} stands in the way. Remove it first, or choose other events or keys.`,
  );
  // For SQS there is no invoke permission, because Lambda polls the queue itself. For direct S3,
  // the permission is bound to both the bucket and its account, as a bucket's ARN does not contain
  // the account.
  return {
    ...nothingElse,
    told: {
      ...told,
      conflicts: conflicts.map(({ destinationArn, ...conflict }) => conflict),
      wouldReplaceExisting: conflicts.length > 0 && after !== before,
    },
    after,
    blockers: [...inTheWay, ...doubled],
    ...(mode === 'sqs'
      ? { invokePermission: null, ...(await planQueues(state)) }
      : {
          invokePermission: {
            principal: 's3.amazonaws.com',
            action: 'lambda:InvokeFunction',
            sourceAccount: names.accountId,
            sourceArn: names.bucketArn,
          },
        }),
  };
}

async function planRuleTrigger(
  { params, clients, names }: ReviewState,
  before: NotificationConfiguration,
  doubled: string[],
): Promise<Omit<TriggerPlan, 'told' | 'purges' | 'warnings'>> {
  const rule = await readRule(clients.eventBridge, names);
  const { eventPattern, state, target } = planRule(params, names, rule);
  // The target with Corvane's own ID, if the rule has one. This is the one that the deploy
  // replaces, so a blocker is raised below when it calls another function.
  const previous = rule?.targets.find(({ Id }) => Id === targetId);
  // Each event is asked about alone, so that the blocker can name exactly those without a detail
  // type.
  const undelivered = params.events.filter((event) => eventBridgeDetailTypes([event]).length === 0);
  // Targets with other IDs are kept. Of a rule with the own target and one other, the plan shows
  // that other followed by the new target.
  const others = rule?.targets.filter((each) => each !== previous) ?? [];
  // An empty EventBridgeConfiguration is what makes S3 send events to EventBridge. One that is
  // there already is kept, and so are the bucket's other notifications.
  return {
    after: { ...before, EventBridgeConfiguration: before.EventBridgeConfiguration ?? {} },
    invokePermission: {
      principal: 'events.amazonaws.com',
      action: 'lambda:InvokeFunction',
      sourceArn: names.rule.arn,
    },
    resources: {
      rule: {
        name: names.rule.name,
        action: rule ? 'update' : 'create',
        before: rule ? { eventPattern: rule.eventPattern, state: rule.state, targets: rule.targets } : null,
        after: { eventPattern, state, targets: [...others, target] },
      },
    },
    blockers: [
      ...(undelivered.length > 0
        ? [
            `${undelivered.join(', ')} cannot start a function through EventBridge; use the direct S3 trigger.`,
          ]
        : []),
      ...(previous && !isOfFunction(previous.Arn, names)
        ? [
            `EventBridge rule ${names.rule.name} calls another function (${previous.Arn}). Choose another function name.`,
          ]
        : []),
      ...doubled,
    ],
    snapshot: rule ?? null,
  };
}
