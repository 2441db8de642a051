import type { LifecycleRule } from '@aws-sdk/client-s3';
import { areSameRules } from '../areSameRules.ts';
import { ruleContentKey } from './fixes/ruleContent.ts';
import { conditionsOf } from './ruleScope.ts';

/** Whether a bucket's rules are these, although servers may also sort what is in them. */
export function haveSameRules(found: readonly LifecycleRule[], rules: readonly LifecycleRule[]): boolean {
  return areSameRules(found, rules, effectOf);
}

/** A text that rules share which do the same to the same objects, however they are written. */
function effectOf({ Prefix, Filter, ...actions }: LifecycleRule): string {
  const { Tags, ...others } = conditionsOf({ Prefix, Filter });
  return ruleContentKey({
    ...actions,
    Filter: { And: { ...others, Prefix: others.Prefix || undefined, Tags: sortedBy('Key', Tags) } },
    Transitions: sortedBy('StorageClass', actions.Transitions),
    NoncurrentVersionTransitions: sortedBy('StorageClass', actions.NoncurrentVersionTransitions),
  });
}

function sortedBy<Name extends string, Member extends { [name in Name]?: string | undefined }>(
  name: Name,
  list: Member[] | undefined,
): Member[] | undefined {
  return list?.toSorted((one, other) => ((one[name] ?? '') < (other[name] ?? '') ? -1 : 1));
}
