import type { EventBridge } from '@aws-sdk/client-eventbridge';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { FunctionTriggers } from '@corvane/bridge/lambda/maintenance.ts';
import { decodePolicyDocument } from '@corvane/bridge/lambda/policy/executionRole.ts';
import { ifThere } from '../deploy/ifThere.ts';

/** What starts a function or one of its aliases. Rules that may not be listed count as none. */
export async function readFunctionTriggers(
  { lambda, eventBridge }: { lambda: Lambda; eventBridge: EventBridge },
  functionArn: string,
): Promise<FunctionTriggers> {
  const { Aliases = [] } = await lambda
    .listAliases({ FunctionName: functionArn })
    .catch((): { Aliases?: [] } => ({}));
  const targets = [functionArn, ...Aliases.flatMap(({ AliasArn }) => AliasArn ?? [])];
  const [ruleNames, mappings, buckets] = await Promise.all([
    Promise.all(
      targets.map((TargetArn) =>
        eventBridge.listRuleNamesByTarget({ TargetArn }).then(
          ({ RuleNames = [] }) => RuleNames,
          () => [],
        ),
      ),
    ),
    Promise.all(targets.map((FunctionName) => lambda.listEventSourceMappings({ FunctionName }))),
    Promise.all(targets.map((target) => readCallingBuckets(lambda, target))).catch(() => undefined),
  ]);
  const rules = await Promise.all(
    [...new Set(ruleNames.flat())].map((Name) => eventBridge.describeRule({ Name })),
  );
  const found = mappings.flatMap(({ EventSourceMappings = [] }) => EventSourceMappings);
  return {
    callingBuckets: buckets && [...new Set(buckets.flat())],
    eventBridgeRules: rules.map(({ Name, Arn, State, EventPattern }) => ({
      name: Name,
      arn: Arn,
      state: State,
      eventPattern: EventPattern,
    })),
    eventSourceMappings: [...new Map(found.map((each) => [each.UUID, each])).values()].map((mapping) => ({
      uuid: mapping.UUID,
      eventSourceArn: mapping.EventSourceArn,
      state: mapping.State,
      batchSize: mapping.BatchSize,
      maximumBatchingWindowInSeconds: mapping.MaximumBatchingWindowInSeconds,
    })),
  };
}

interface Statement {
  Effect?: string;
  Condition?: Record<string, Record<string, string | string[]>>;
}

/** The buckets that a function's policy, or that of its alias, lets call it. */
async function readCallingBuckets(lambda: Lambda, FunctionName: string): Promise<string[]> {
  const found = await ifThere(lambda.getPolicy({ FunctionName }));
  const { Statement = [] } = decodePolicyDocument(found?.Policy) as { Statement?: Statement | Statement[] };
  return [Statement].flat().flatMap(({ Effect, Condition = {} }) => {
    if (Effect !== 'Allow') return [];
    const conditions = Object.values(Condition).flatMap((each) => Object.entries(each));
    return conditions.flatMap(([key, sources]) => {
      if (key.toLowerCase() !== 'aws:sourcearn') return [];
      return [sources].flat().flatMap((arn) => /^arn:[^:]+:s3:::([^/]+)$/.exec(arn)?.[1] ?? []);
    });
  });
}
