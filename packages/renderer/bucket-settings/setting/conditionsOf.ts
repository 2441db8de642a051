import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';

/** Which objects a setting is for, wherever in it that stands: those for which all of this holds. */
export function conditionsOf({ prefix, filter }: Pick<LifecycleRule, 'prefix' | 'filter'>) {
  const and = filter?.and;
  return {
    prefix: and?.prefix ?? filter?.prefix ?? prefix,
    tags: and?.tags ?? (filter?.tag ? [filter.tag] : []),
    objectSizeGreaterThan: and?.objectSizeGreaterThan ?? filter?.objectSizeGreaterThan,
    objectSizeLessThan: and?.objectSizeLessThan ?? filter?.objectSizeLessThan,
  };
}
