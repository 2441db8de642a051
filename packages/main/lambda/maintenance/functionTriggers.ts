/*
 * Gathers what can start a function: EventBridge rules, event source mappings, and the buckets its
 * policies admit. Triggers may hang on the function or on one of its aliases, so the aliases are
 * listed first and each look-up then runs for every resulting target. The answers are merged
 * without duplicates. Failed look-ups of aliases, rules and mappings turn into warnings, so the
 * rest is still shown.
 */
import type { EventBridge } from '@aws-sdk/client-eventbridge';
import type { Lambda } from '@aws-sdk/client-lambda';
import type { FunctionTriggers } from '@corvane/bridge/lambda/maintenance.ts';
import { statementsOf } from '@corvane/bridge/lambda/policy/executionRole.ts';
import { ifThere } from '../deploy/ifThere.ts';
import { errorText } from '../triggers/routes/errorText.ts';
import { withoutQualifier } from './functionNameFromArn.ts';

/** What starts a function or one of its aliases, and which look-ups have failed. */
export async function readFunctionTriggers(
  { lambda, eventBridge }: { lambda: Lambda; eventBridge: EventBridge },
  functionArn: string,
): Promise<FunctionTriggers> {
  // A set, because the same look-up runs for several targets: if it is denied for two of them, the
  // user reads one warning.
  const warnings = new Set<string>();
  // Never rejects. A failure gives an empty object, so the defaults at the call sites stand in for
  // the missing lists.
  const check = async <Found>(what: string, lookUp: Promise<Found>): Promise<Partial<Found>> => {
    try {
      return await lookUp;
    } catch (error) {
      warnings.add(`Couldn't check ${what}: ${errorText(error)}`);
      return {};
    }
  };
  const whole = withoutQualifier(functionArn);
  const { Aliases = [] } = await check('its aliases', lambda.listAliases({ FunctionName: whole }));
  // Asked for the alias live of shout, this gives shout and shout:live once each, although the
  // alias is both asked for and listed.
  const targets = [...new Set([whole, functionArn, ...Aliases.flatMap(({ AliasArn }) => AliasArn ?? [])])];
  // The bucket look-ups share one catch: if any policy can't be read, callingBuckets is undefined,
  // which means unknown, while an empty list means that no bucket was found.
  const [ruleNames, mappings, buckets] = await Promise.all([
    Promise.all(
      targets.map((TargetArn) =>
        check('which EventBridge rules start it', eventBridge.listRuleNamesByTarget({ TargetArn })),
      ),
    ),
    Promise.all(
      targets.map((FunctionName) =>
        check('which queues and streams start it', lambda.listEventSourceMappings({ FunctionName })),
      ),
    ),
    Promise.all(targets.map((target) => readCallingBuckets(lambda, target))).catch(() => undefined),
  ]);
  // A rule that starts several targets is described once. If describing it fails, it is still
  // listed by name, with its other fields undefined.
  const rules = await Promise.all(
    [...new Set(ruleNames.flatMap(({ RuleNames = [] }) => RuleNames))].map(async (name) => {
      const { Arn, State, EventPattern } = await check(
        `EventBridge rule ${name}`,
        eventBridge.describeRule({ Name: name }),
      );
      return { name, arn: Arn, state: State, eventPattern: EventPattern };
    }),
  );
  const found = mappings.flatMap(({ EventSourceMappings = [] }) => EventSourceMappings);
  // Mappings are keyed by UUID, so one that is found through two targets appears once.
  return {
    callingBuckets: buckets && [...new Set(buckets.flat())],
    eventBridgeRules: rules,
    eventSourceMappings: [...new Map(found.map((each) => [each.UUID, each])).values()].map((mapping) => ({
      uuid: mapping.UUID,
      eventSourceArn: mapping.EventSourceArn,
      state: mapping.State,
      batchSize: mapping.BatchSize,
      maximumBatchingWindowInSeconds: mapping.MaximumBatchingWindowInSeconds,
    })),
    warnings: [...warnings],
  };
}

/**
 * Conditions are nested as operator, then key, then one value or a list of them.
 */
interface Statement {
  Effect?: string;
  Condition?: Record<string, Record<string, string | string[]>>;
}

/** The buckets that a function's policy, or that of its alias, lets call it. */
async function readCallingBuckets(lambda: Lambda, FunctionName: string): Promise<string[]> {
  const found = await ifThere(lambda.getPolicy({ FunctionName }));
  return statementsOf<Statement>(found?.Policy).flatMap(({ Effect, Condition = {} }) => {
    if (Effect !== 'Allow') return [];
    // The operator is dropped and only key and value are kept, so ArnLike and StringEquals are
    // read alike.
    const conditions = Object.values(Condition).flatMap((each) => Object.entries(each));
    return conditions.flatMap(([key, sources]) => {
      // IAM ignores case in condition keys, and policies do write AWS:SourceArn.
      if (key.toLowerCase() !== 'aws:sourcearn') return [];
      // An S3 bucket's ARN has neither Region nor account: arn:aws:s3:::photos gives photos. ARNs
      // of other services or with a path after the bucket give nothing.
      return [sources].flat().flatMap((arn) => /^arn:[^:]+:s3:::([^/]+)$/.exec(arn)?.[1] ?? []);
    });
  });
}
