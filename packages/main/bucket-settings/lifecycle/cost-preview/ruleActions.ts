import type { LifecycleCostAction, LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';

/** What a rule does to objects of some age. Without a target they go. */
export interface RuleAction {
  action: Exclude<LifecycleCostAction['action'], 'abort-multipart'>;
  afterDays: number;
  targetStorageClass?: string | undefined;
}

/** All that a rule does to objects after a number of days, and not on a date. */
export function actionsOf(rule: LifecycleRule): RuleAction[] {
  const { transitions = [], noncurrentVersionTransitions = [] } = rule;
  return [
    ...transitions.flatMap(({ days, storageClass }) => transition('transition', days, storageClass)),
    ...noncurrentVersionTransitions.flatMap(({ noncurrentDays, storageClass }) =>
      transition('noncurrent-transition', noncurrentDays, storageClass),
    ),
    ...afterDays('expiration', rule.expiration?.days),
    ...afterDays('noncurrent-expiration', rule.noncurrentVersionExpiration?.noncurrentDays),
  ];
}

function transition(action: RuleAction['action'], days: unknown, targetStorageClass?: string): RuleAction[] {
  return targetStorageClass ? afterDays(action, days).map((each) => ({ ...each, targetStorageClass })) : [];
}

function afterDays(action: RuleAction['action'], days: unknown): RuleAction[] {
  const count = finiteNonNegative(days);
  return count === undefined ? [] : [{ action, afterDays: count }];
}

/** Which objects a rule is for. */
export function filterFor({ filter, prefix }: LifecycleRule) {
  const { and } = filter ?? {};
  return {
    prefix: and?.prefix ?? filter?.prefix ?? prefix ?? '',
    objectSizeGreaterThan: finiteNonNegative(and?.objectSizeGreaterThan ?? filter?.objectSizeGreaterThan),
    objectSizeLessThan: finiteNonNegative(and?.objectSizeLessThan ?? filter?.objectSizeLessThan),
    hasTags: [filter?.tag, ...(and?.tags ?? [])].some((tag) => tag?.key),
  };
}

/** The number that a value from the window stands for, if it can be a count. */
function finiteNonNegative(value: unknown): number | undefined {
  const number = value === null || typeof value === 'string' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) && number >= 0 ? number : undefined;
}
