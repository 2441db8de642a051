/*
 * Finds the EventBridge rules whose pattern is for a bucket, then the targets of each rule shown.
 * Rules are listed page by page and matched here by their pattern text. Matched routes start with
 * no consumers, and the target lookups fill these in on the same objects. Limits on pages and on
 * matches bound the work, and a warning tells when one of them cuts something off.
 */
import type { EventBridge } from '@aws-sdk/client-eventbridge';
import type { BucketEventRoute } from '@corvane/bridge/lambda/eventRoutes.ts';
import { inLanes } from '../../../async/inLanes.ts';
import type { HeldAws } from '../../holdAws.ts';
import { errorText } from './errorText.ts';
import { eventPatternTargetsBucket } from './eventPatternTargetsBucket.ts';
import type { EventRoutes, RouteSource } from './eventRoutes.ts';

const RULE_PAGE_SIZE = 100;
/**
 * With 100 rules a page, at most 500 rules are checked.
 */
const MAX_RULE_PAGES = 5;
const MAX_MATCHED_RULES = 50;
const TARGET_LOOKUP_CONCURRENCY = 8;

/** Finds the rules that a bucket's events match, with what they start. A bucket that tells EventBridge nothing has none. */
export async function findRuleRoutes(
  { bucketName, bucketRegion, notification }: RouteSource,
  aws: HeldAws,
): Promise<EventRoutes> {
  if (!notification.EventBridgeConfiguration) return { routes: [], warnings: [] };
  const eventBridge = await aws.eventBridge(bucketRegion);
  const warnings: string[] = [];
  let routes: BucketEventRoute[];
  try {
    const { matched, isCut } = await matchRules(eventBridge, bucketName);
    routes = matched;
    const checked = RULE_PAGE_SIZE * MAX_RULE_PAGES;
    if (isCut)
      warnings.push(
        `Checked the first ${checked} EventBridge rules in ${bucketRegion}; rules after that aren't shown.`,
      );
  } catch (error) {
    // Without the list there is nothing to show, so the failure is told as a warning and the queue
    // and topic routes can still be given.
    return {
      routes: [],
      warnings: [`Couldn't list EventBridge rules in ${bucketRegion}: ${errorText(error)}`],
    };
  }
  if (routes.length > MAX_MATCHED_RULES)
    warnings.push(
      `${routes.length} EventBridge rules match this bucket; showing the first ${MAX_MATCHED_RULES}.`,
    );
  // Cut before the targets are looked up: of 60 matched rules, 50 are shown and cost a call, and
  // the warning names the 60.
  const shown = routes.slice(0, MAX_MATCHED_RULES);
  // Kept by route because lookups may finish in any order. Reading the failures back along the
  // shown routes gives the warnings the order of the list.
  const failures = new Map<BucketEventRoute, string>();
  await inLanes(TARGET_LOOKUP_CONCURRENCY, shown, async (route) => {
    try {
      const { Targets = [] } = await eventBridge.listTargetsByRule({ Rule: route.id });
      // Any partition counts, so 'arn:aws-cn:lambda:…' is a function too. Targets without an ARN
      // are dropped.
      route.consumers = Targets.flatMap(({ Arn: arn }) =>
        arn ? { arn, kind: /^arn:[^:]+:lambda:/.test(arn) ? 'lambda' : 'other' } : [],
      );
    } catch (error) {
      // The consumers stay the empty list from the matching, and this flag tells that it means
      // nothing.
      route.consumersUnknown = true;
      failures.set(route, `Couldn't list targets of EventBridge rule ${route.id}: ${errorText(error)}`);
    }
  });
  return { routes: shown, warnings: [...warnings, ...shown.flatMap((route) => failures.get(route) ?? [])] };
}

async function matchRules(eventBridge: EventBridge, bucketName: string) {
  const matched: BucketEventRoute[] = [];
  let NextToken: string | undefined;
  for (let page = 0; page < MAX_RULE_PAGES; page++) {
    const reply = await eventBridge.listRules({ Limit: RULE_PAGE_SIZE, NextToken });
    for (const { Name: id, Arn = '', State: state, EventPattern } of reply.Rules ?? []) {
      const match = eventPatternTargetsBucket(EventPattern, bucketName);
      // The name is needed as well as the match, since targets are looked up by it.
      if (!id || !match.matches) continue;
      matched.push({
        kind: 'eventbridge',
        id,
        destinationArn: Arn,
        events: match.detailTypes,
        keyFilter: match.keyFilter,
        state,
        matchesAllBuckets: match.matchesAllBuckets,
        ...(match.unverified && { unverifiedMatch: true }),
        consumers: [],
      });
    }
    NextToken = reply.NextToken;
    if (!NextToken) break;
  }
  // A token left after the last page allowed means that some rules were never checked.
  return { matched, isCut: !!NextToken };
}
