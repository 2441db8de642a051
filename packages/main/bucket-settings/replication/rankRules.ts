import type { ReplicationRule } from '@aws-sdk/client-s3';
import { ReplicationRuleError } from './replicationRuleError.ts';

const MAX_REPLICATION_PRIORITY = 2 ** 31 - 1;

/** Gives a priority to each rule without one: below all that have one, and the first of them highest. */
export function rankRules(rules: readonly ReplicationRule[]): ReplicationRule[] {
  const taken = takenPriorities(rules).sort((one, other) => one - other);
  const newcomers = rules.length - taken.length;
  const [lowest = newcomers + 1] = taken;
  const rise = Math.max(0, newcomers - lowest);
  const hasRoom = (taken.at(-1) ?? 0) + rise <= MAX_REPLICATION_PRIORITY;
  const raise = (priority: number) => (hasRoom ? priority + rise : newcomers + taken.indexOf(priority));
  let next = raise(lowest);
  return rules.map((rule) => ({
    ...rule,
    Priority: rule.Priority === undefined ? --next : raise(rule.Priority),
  }));
}

/** Two rules with the same one are refused: for objects of both, S3 goes by the higher. */
function takenPriorities(rules: readonly ReplicationRule[]): number[] {
  const taken = new Set<number>();
  for (const { Priority } of rules) {
    if (Priority === undefined) continue;
    if (!Number.isInteger(Priority) || Priority < 0 || Priority > MAX_REPLICATION_PRIORITY)
      throw new ReplicationRuleError(
        `Replication rule priority must be a whole number from 0 to ${MAX_REPLICATION_PRIORITY} (got ${Priority}).`,
      );
    if (taken.has(Priority))
      throw new ReplicationRuleError(
        `Two replication rules use priority ${Priority}. Give each rule a different priority.`,
      );
    taken.add(Priority);
  }
  return [...taken];
}
