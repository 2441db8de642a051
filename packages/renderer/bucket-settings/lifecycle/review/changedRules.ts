import { diffLines } from '@corvane/bridge/bucket-settings/diffLines.ts';
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { LifecycleDiffLine } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import { isRecord } from '../../../answers/isRecord.ts';
import type { LifecycleChangeSet } from './lifecycleChangeSet.ts';

/** The members of a rule in the order in which people read them. All others follow. */
const firstMembers = ['id', 'status', 'prefix', 'filter'];

/** The lines of the rules that a change adds, removes or replaces, and how the others name the new ones. */
export function changedRules({ before, after }: LifecycleChangeSet): {
  lines: LifecycleDiffLine[];
  ids: Set<string>;
} {
  const shorter = Math.min(before.length, after.length);
  let head = 0;
  while (head < shorter && before[head] === after[head]) head++;
  let tail = 0;
  while (tail < shorter - head && before.at(-1 - tail) === after.at(-1 - tail)) tail++;

  const textOf = (rules: readonly LifecycleRule[]) =>
    rules
      .slice(head, rules.length - tail)
      .map(ruleText)
      .join('\n');
  const added = after.slice(head, after.length - tail);
  return {
    lines: diffLines(textOf(before), textOf(after)),
    ids: new Set(added.map(({ id }, index) => id || `Rule ${head + index + 1}`)),
  };
}

/** A rule as JSON that is the same for equal rules: S3 orders their members otherwise than the editor. */
function ruleText(rule: LifecycleRule): string {
  return JSON.stringify(rule, (_name, value) => (isRecord(value) ? inOrder(value) : value), 2);
}

function inOrder(record: object) {
  const rankOf = (name: string) => firstMembers.indexOf(name) + 1 || firstMembers.length + 1;
  return Object.fromEntries(
    Object.entries(record)
      .filter(([, value]) => !(Array.isArray(value) && !value.length))
      .sort(([one], [other]) => rankOf(one) - rankOf(other) || (one < other ? -1 : 1)),
  );
}
