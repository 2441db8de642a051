import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import { mustReplace } from '../mustReplace.ts';
import type { S3Notification } from './notificationForms.ts';

export interface NotificationChange {
  /** What the bucket had when the change began. */
  seen: NotificationConfiguration;
  /** The lists that are to take the place of those, and EventBridge where it is to be switched on. */
  wanted: NotificationConfiguration;
}

/**
 * What to write so that a bucket gets other notifications and keeps the rest as S3 has it; nothing when it has them already. Fails where somebody else has changed a list that is to be replaced.
 */
export function planChange(
  found: NotificationConfiguration,
  { seen, wanted }: NotificationChange,
): NotificationConfiguration | undefined {
  let isChanged = !!wanted.EventBridgeConfiguration && !found.EventBridgeConfiguration;
  const planned = isChanged ? { ...found, EventBridgeConfiguration: {} } : { ...found };
  for (const name of [
    'LambdaFunctionConfigurations',
    'QueueConfigurations',
    'TopicConfigurations',
  ] as const) {
    const before: S3Notification[] = found[name] ?? [];
    const entries: S3Notification[] = wanted[name] ?? before;
    const lists = { found: before, seen: seen[name] ?? [], wanted: entries };
    const isReplaced = mustReplace('event notifications', lists, areSame);
    const kept = (entry: S3Notification) => before.find((each) => entry.Id && isSame(each, entry));
    Object.assign(planned, { [name]: isReplaced ? entries.map((entry) => kept(entry) ?? entry) : before });
    isChanged ||= isReplaced;
  }
  return isChanged ? planned : undefined;
}

/** Servers may keep the entries in an order of their own. */
function areSame(some: S3Notification[], others: S3Notification[]): boolean {
  const areAmong = (these: S3Notification[], those: S3Notification[]) =>
    these.every((one) => those.some((other) => isSame(one, other)));
  return some.length === others.length && areAmong(some, others) && areAmong(others, some);
}

/** S3 gives an id to each entry that has come without one. */
function isSame(one: S3Notification, other: S3Notification): boolean {
  return (!one.Id || !other.Id || one.Id === other.Id) && contentOf(one) === contentOf(other);
}

function contentOf(entry: S3Notification): string {
  const rules = entry.Filter?.Key?.FilterRules ?? [];
  return JSON.stringify([
    entry.LambdaFunctionArn ?? entry.QueueArn ?? entry.TopicArn,
    entry.Events?.toSorted(),
    // S3 may call a rule "Prefix" that has come as "prefix".
    rules.map(({ Name, Value }) => [Name?.toLowerCase(), Value ?? '']).sort(),
  ]);
}
