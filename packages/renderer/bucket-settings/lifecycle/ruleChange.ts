import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { hashKey } from '@tanstack/react-query';
import type { LifecycleChangeSet } from './review/lifecycleChangeSet.ts';

/** What the user wants of a bucket's rules. */
export interface RuleChange {
  /** The rule as it was when he began to change or remove it; none for a new one. */
  from?: LifecycleRule | undefined;
  /** What it becomes; nothing when it is removed. */
  to?: LifecycleRule | undefined;
}

/** The whole lists before and after a change; nothing where others have changed the same rule or taken its ID. */
export function toChangeSet(
  before: readonly LifecycleRule[],
  { from, to }: RuleChange,
): LifecycleChangeSet | undefined {
  const place = from ? findRule(before, from) : before.length;
  if (place < 0 || (to && isIdTaken(before, to.id, from))) return undefined;
  const name = (to ?? from)?.id || String(place + 1);
  return {
    before,
    after: before.toSpliced(place, from ? 1 : 0, ...(to ? [to] : [])),
    label: `${!from ? 'Add' : to ? 'Update' : 'Remove'} lifecycle rule ${name}`,
  };
}

/** Whether another rule than the edited one has the id. */
export function isIdTaken(
  rules: readonly LifecycleRule[],
  id: string | undefined,
  edited?: LifecycleRule,
): boolean {
  return id !== edited?.id && rules.some((rule) => rule.id === id);
}

/** Where a rule stands by now, as it was; -1 when somebody has changed or removed it. */
export function findRule(rules: readonly LifecycleRule[], rule: LifecycleRule): number {
  return rules.findIndex((each) => each === rule || (each.id === rule.id && isSameRule(each, rule)));
}

/** What others have made of a rule; nothing where it is gone, or had no ID by which it could be known again. */
export function successorOf(rules: readonly LifecycleRule[], rule: LifecycleRule): LifecycleRule | undefined {
  return rule.id ? rules.find(({ id }) => id === rule.id) : undefined;
}

/** Whether two rules say the same, in whatever order. */
export const isSameRule = (one: LifecycleRule, other: LifecycleRule) => hashKey([one]) === hashKey([other]);
