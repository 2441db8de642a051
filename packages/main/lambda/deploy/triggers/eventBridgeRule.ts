import type { EventBridge, RuleState, Target } from '@aws-sdk/client-eventbridge';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import { buildEventBridgePattern } from '../../trigger-modes/eventBridgePattern.ts';
import { type DeployNames, failureQueueOf, targetId } from '../deployNames.ts';
import { ifThere } from '../ifThere.ts';

/** A rule as EventBridge has it. */
export interface ExistingRule {
  arn: string | undefined;
  eventPattern: string | undefined;
  state: RuleState | undefined;
  description: string | undefined;
  targets: Target[];
}

export async function readRule(
  eventBridge: EventBridge,
  { rule: { name } }: DeployNames,
): Promise<ExistingRule | undefined> {
  const found = await ifThere(eventBridge.describeRule({ Name: name }));
  if (!found) return undefined;
  // A rule has five targets at most.
  const { Targets: targets = [] } = await eventBridge.listTargetsByRule({ Rule: name });
  return {
    arn: found.Arn,
    eventPattern: found.EventPattern,
    state: found.State,
    description: found.Description,
    targets,
  };
}

/** The rule and its target for the function. What has failed goes where it went before, unless the settings name another queue. */
export function planRule(params: DeployParams, names: DeployNames, before: ExistingRule | undefined) {
  const queue = failureQueueOf(params);
  const previous = before?.targets.find(({ Id }) => Id === targetId);
  const deadLetters = queue ? { Arn: queue } : previous?.DeadLetterConfig;
  const target: Target = {
    Id: targetId,
    Arn: names.targetArn,
    RetryPolicy: { MaximumRetryAttempts: 185, MaximumEventAgeInSeconds: 86_400 },
    ...(deadLetters && { DeadLetterConfig: deadLetters }),
  };
  return { eventPattern: buildEventBridgePattern(params), state: 'ENABLED' as const, target };
}
