import type { LifecycleRule } from '@aws-sdk/client-s3';
import { canonicalForm } from './canonicalForm.ts';

/** A text that two rules share when they do the same to the same objects, whatever their ids. */
export function ruleContentKey(rule: LifecycleRule): string {
  const { ID: _id, Prefix: _prefix, ...rest } = rule;
  return JSON.stringify(canonicalForm({ ...rest, Filter: effectiveFilter(rule) }));
}

function effectiveFilter({ Prefix = '', Filter }: LifecycleRule): LifecycleRule['Filter'] {
  return hasMembers(Filter) ? Filter : { Prefix };
}

/** Whether a rule names its objects by a prefix of its own, as rules did before there were filters. */
export function isLegacyPrefixRule({ Prefix, Filter }: LifecycleRule): boolean {
  return typeof Prefix === 'string' && !hasMembers(Filter);
}

/** The rule with a filter in place of an old prefix. Other rules stay as they are. */
export function toFilterForm(rule: LifecycleRule): LifecycleRule {
  if (!isLegacyPrefixRule(rule)) return rule;
  const { Prefix, ...rest } = rule;
  return { ...rest, Filter: { Prefix } };
}

function hasMembers(filter: LifecycleRule['Filter']): boolean {
  return Object.values(filter ?? {}).some((member) => member !== undefined);
}
