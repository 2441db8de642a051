import { randomUUID } from 'node:crypto';
import type { NotificationConfiguration } from '@aws-sdk/client-s3';
import { decodeS3EventKey } from '@corvane/bridge/lambda/s3EventKeys.ts';
import { mustReplace } from '../../s3/settings/mustReplace.ts';
import type { S3Notification } from './notificationForms.ts';

export interface NotificationChange {
  /** What the bucket had when the change began. */
  seen: NotificationConfiguration;
  /** The lists that are to take the place of those, and EventBridge where it is to be switched on. */
  wanted: NotificationConfiguration;
}

export const lists = ['LambdaFunctionConfigurations', 'QueueConfigurations', 'TopicConfigurations'] as const;

/** What of a change is new. All that comes back as it was seen stays as the bucket has it now. */
export function editsOf({ seen, wanted }: NotificationChange): NotificationConfiguration {
  const edited = lists.filter((name) => wanted[name] && !areSame(wanted[name], seen[name] ?? []));
  return {
    ...Object.fromEntries(edited.map((name) => [name, wanted[name]])),
    EventBridgeConfiguration: seen.EventBridgeConfiguration ? undefined : wanted.EventBridgeConfiguration,
  };
}

/** Whether a bucket has what is wanted already, whatever else it has. */
export function isInPlace(found: NotificationConfiguration, wanted: NotificationConfiguration): boolean {
  const hasEventBridge = !wanted.EventBridgeConfiguration || !!found.EventBridgeConfiguration;
  return hasEventBridge && lists.every((name) => !wanted[name] || areSame(found[name] ?? [], wanted[name]));
}

/**
 * The notifications of a bucket after a change: all that is not replaced stays as S3 has it. Fails where somebody else has
 * changed a list that is to be replaced.
 */
export function planChange(
  found: NotificationConfiguration,
  { seen, wanted }: NotificationChange,
): NotificationConfiguration {
  const planned = { ...found };
  planned.EventBridgeConfiguration ??= wanted.EventBridgeConfiguration;
  for (const name of lists) {
    const before: S3Notification[] = found[name] ?? [];
    const entries: S3Notification[] = wanted[name] ?? before;
    const isReplaced = mustReplace(
      'event notifications',
      { found: before, seen: seen[name] ?? [], wanted: entries },
      areSame,
    );
    const kept = (entry: S3Notification) => before.find((each) => entry.Id && isSame(each, entry));
    // Ceph takes none without an id.
    const add = (entry: S3Notification) => ({ ...entry, Id: entry.Id || randomUUID() });
    Object.assign(planned, {
      [name]: isReplaced ? entries.map((entry) => kept(entry) ?? add(entry)) : before,
    });
  }
  return planned;
}

/** Servers may keep the entries in an order of their own. */
export function areSame(some: S3Notification[], others: S3Notification[]): boolean {
  const areAmong = (these: S3Notification[], those: S3Notification[]) =>
    these.every((one) => those.some((other) => isSame(one, other)));
  return some.length === others.length && areAmong(some, others) && areAmong(others, some);
}

/** An entry gets its id when it is written. */
export function isSame(one: S3Notification, other: S3Notification): boolean {
  return (!one.Id || !other.Id || one.Id === other.Id) && contentOf(one) === contentOf(other);
}

function contentOf(entry: S3Notification): string {
  const rules = entry.Filter?.Key?.FilterRules ?? [];
  return JSON.stringify([
    entry.LambdaFunctionArn ?? entry.QueueArn ?? entry.TopicArn,
    entry.Events?.toSorted(),
    // S3 may call a rule "Prefix" that has come as "prefix".
    rules.map(({ Name, Value = '' }) => [Name?.toLowerCase(), decodeS3EventKey(Value)]).sort(),
  ]);
}
