import type { EventBridge } from '@aws-sdk/client-eventbridge';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { FunctionTriggers } from '@corvane/bridge/lambda/maintenance.ts';

/** The rules and the queues that start a function. Rules that may not be listed count as none. */
export async function readFunctionTriggers(
  { lambda, eventBridge }: { lambda: Lambda; eventBridge: EventBridge },
  functionArn: string,
): Promise<FunctionTriggers> {
  const [{ RuleNames = [] }, { EventSourceMappings = [] }] = await Promise.all([
    eventBridge.listRuleNamesByTarget({ TargetArn: functionArn }).catch(() => ({ RuleNames: [] })),
    lambda.listEventSourceMappings({ FunctionName: functionArn }),
  ]);
  const rules = await Promise.all(RuleNames.map((Name) => eventBridge.describeRule({ Name })));
  return {
    eventBridgeRules: rules.map(({ Name, Arn, State, EventPattern }) => ({
      name: Name,
      arn: Arn,
      state: State,
      eventPattern: EventPattern,
    })),
    eventSourceMappings: EventSourceMappings.map((mapping) => ({
      uuid: mapping.UUID,
      eventSourceArn: mapping.EventSourceArn,
      state: mapping.State,
      batchSize: mapping.BatchSize,
      maximumBatchingWindowInSeconds: mapping.MaximumBatchingWindowInSeconds,
    })),
  };
}
