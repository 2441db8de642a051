/*
 * Routes a bucket's events through an EventBridge rule to the function. It turns on the bucket's
 * EventBridge delivery, writes the rule, grants that rule the right to invoke, and then attaches
 * the target. The order matters: the permission needs the ARN that putRule returns, and a target
 * needs a rule to hang on. The rule as it was before the write feeds both the plan and the undo.
 */
import { readNotifications } from '../../../bucket-settings/index.ts';
import { failureQueueOf, targetId } from '../deployNames.ts';
import type { DeployRun } from '../deployRun.ts';
import { ifThere } from '../ifThere.ts';
import { type ExistingRule, planRule, readRule } from './eventBridgeRule.ts';
import { addInvokePermission } from './invokePermission.ts';
import { changeNotifications } from './s3Trigger.ts';

/** Lets the bucket tell EventBridge of its events, and a rule there call the function. */
export async function wireEventBridgeTrigger(run: DeployRun): Promise<void> {
  const { params, names } = run;
  const { eventBridge } = run.clients;
  const { name: ruleName } = names.rule;
  run.step('trigger', 'in_progress', `Creating EventBridge rule ${ruleName}...`);
  await enableEventBridge(run);

  const before = await readRule(eventBridge, names);
  const { eventPattern, state, target } = planRule(params, names, before);
  // The undo registered here also covers the putTargets call further down, which registers none of
  // its own: restoreRule deals with the rule and the target together.
  const { RuleArn: ruleArn } = await run.change({
    send: () =>
      eventBridge.putRule({
        Name: ruleName,
        EventPattern: JSON.stringify(eventPattern),
        State: state,
        Description: `Corvane: s3://${params.bucketName} → ${params.functionName}`,
        ...(!before && { Tags: [{ Key: 'CreatedBy', Value: 'Corvane' }] }),
      }),
    undo: () => ({
      label: `restore EventBridge rule ${ruleName}`,
      type: 'eventbridge-rule',
      identifier: before?.arn ?? names.rule.arn,
      run: () => restoreRule(run, before),
    }),
  });
  if (!ruleArn) throw new Error('EventBridge did not return a rule ARN');
  await addInvokePermission(run, { principal: 'events.amazonaws.com', sourceArn: ruleArn });

  run.step('trigger', 'in_progress', 'Attaching function to rule...');
  // putTargets reports a refused target in its answer instead of throwing, so the count has to be
  // checked. One target is sent, so the first failed entry is the one that matters.
  const { FailedEntryCount, FailedEntries = [] } = await eventBridge.putTargets({
    Rule: ruleName,
    Targets: [target],
  });
  if (FailedEntryCount) {
    throw new Error(`EventBridge rejected the target: ${FailedEntries[0]?.ErrorMessage}`);
  }
  if (failureQueueOf(params)) {
    run.warnings.push(
      'The SQS failure destination must allow events.amazonaws.com to send messages for undeliverable EventBridge events.',
    );
  }
  Object.assign(run.triggerResources, { ruleName, ruleArn });
  run.step('trigger', 'completed', `EventBridge rule ${ruleName} routes to the function`);
}

async function enableEventBridge(run: DeployRun): Promise<void> {
  const { bucketName } = run.params;
  // Returning here registers no undo, so a rollback leaves delivery on where it was on already. An
  // empty object counts as on, since it is truthy.
  if ((await readNotifications(run.clients.s3, bucketName)).EventBridgeConfiguration) return;
  await changeNotifications(run, {
    edit: (found) => (found.EventBridgeConfiguration ? found : { ...found, EventBridgeConfiguration: {} }),
    undo(found) {
      if (!found.EventBridgeConfiguration) return found;
      const { EventBridgeConfiguration, ...others } = found;
      return others;
    },
  });
  run.log(`Enabled EventBridge notifications on ${bucketName}`);
}

/** Takes the function's own target out of the rule, and leaves those that others have added. */
async function restoreRule({ clients, names }: DeployRun, before: ExistingRule | undefined): Promise<void> {
  const { eventBridge } = clients;
  const Rule = names.rule.name;
  const previous = before?.targets.filter(({ Id }) => Id === targetId) ?? [];
  if (before) {
    await eventBridge.putRule({
      Name: Rule,
      EventPattern: before.eventPattern,
      State: before.state,
      Description: before.description,
    });
  }
  // Putting a target under an Id that the rule already has overwrites it, so the old target needs
  // no removal first.
  if (previous.length > 0) {
    const { FailedEntryCount } = await eventBridge.putTargets({ Rule, Targets: previous });
    if (FailedEntryCount) throw new Error(`Could not restore ${FailedEntryCount} EventBridge target(s)`);
    return;
  }
  const removed = await ifThere(eventBridge.removeTargets({ Rule, Ids: [targetId] }));
  if (removed?.FailedEntryCount) {
    throw new Error(`Could not remove ${removed.FailedEntryCount} EventBridge target(s)`);
  }
  // EventBridge refuses to delete a rule that still has targets, so this comes after the removal.
  // A rule that was there before the deploy stays.
  if (!before) await ifThere(eventBridge.deleteRule({ Name: Rule }));
}
