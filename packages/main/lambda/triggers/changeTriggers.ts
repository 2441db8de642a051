/*
 * Adds and alters the entries by which a bucket calls functions, and holds checks that removal
 * shares. A change is worked out in a callback given to editNotifications: it gets the
 * configuration as found and returns a new one, or the very object it got when there is nothing to
 * change. Refusals are thrown inside that callback, so they judge the same configuration that the
 * change is built on. TriggerConflict carries the notifications that stand in the way up to the
 * request handler.
 */
import type { Event, LambdaFunctionConfiguration, NotificationConfiguration } from '@aws-sdk/client-s3';
import type { KeyFilter, NotificationConflict } from '@corvane/bridge/lambda/notificationConflicts.ts';
import type { DirectTrigger } from '@corvane/bridge/lambda/triggers.ts';
import { editNotifications, isSameNotification } from '../../bucket-settings/index.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { requireInput } from '../../requests/inputs.ts';
import type { HeldAws } from '../holdAws.ts';
import {
  findBucketNotificationConflicts,
  type IgnoredNotification,
  notificationConflictMessage,
} from '../notifications/notificationConflicts.ts';
import { notificationFilter, toNotificationFilter } from '../notifications/notificationFilters.ts';

export interface TriggerSettings extends KeyFilter {
  bucketName: string;
  events: string[];
}

/** S3 would refuse the change because of these notifications. */
export class TriggerConflict extends Error {
  /**
   * Kept beside the message so that the request handler can pass the list on as data.
   */
  readonly conflicts: NotificationConflict[];

  constructor(conflicts: NotificationConflict[]) {
    super(notificationConflictMessage(conflicts));
    this.conflicts = conflicts;
  }
}

/** Lets a bucket call a function. It takes the place only of notifications that the user has named. */
export async function addTrigger(
  { s3 }: HeldAws,
  {
    functionArn,
    replaceTriggerIds = [],
    ...settings
  }: TriggerSettings & { functionArn: string; replaceTriggerIds?: string[] | undefined },
): Promise<{ triggerId: string; replacedTriggerIds: string[] }> {
  requireEvents(settings);
  // Made once, outside the callback, so that another run of the callback would look for the same
  // id.
  const triggerId = `ondrith-corvane-lambda-${Date.now()}`;
  let replacedTriggerIds: string[] = [];
  await editNotifications(s3, settings.bucketName, (found) => {
    const entries = found.LambdaFunctionConfigurations ?? [];
    // An entry with this id is already the one wanted. Adding it again would make it conflict with
    // itself.
    if (entries.some(({ Id }) => Id === triggerId)) return found;
    const conflicts = findBucketNotificationConflicts(found, settings);
    // Queue and topic conflicts can't be replaced from here, whatever the user named. With
    // replaceTriggerIds ['a'] and conflicts with functions 'a' and 'b', the change is refused and
    // the error lists 'b' alone.
    refuse(conflicts.filter(({ kind, id }) => kind !== 'lambda' || !replaceTriggerIds.includes(id)));
    // Past the refusal, what is left are function entries that the user named. A named trigger
    // that doesn't conflict is not in this list and so stays in the bucket.
    replacedTriggerIds = conflicts.map(({ id }) => id);
    const rest = entries.filter(({ Id }) => !replacedTriggerIds.includes(Id ?? 'unknown'));
    const added = { Id: triggerId, LambdaFunctionArn: functionArn, ...toS3(settings) };
    return withFunctions(found, [...rest, added]);
  });
  return { triggerId, replacedTriggerIds };
}

/** Changes for which events and keys a bucket calls its function. */
export async function updateTrigger(
  { s3 }: HeldAws,
  { triggerId, seen, ...settings }: TriggerSettings & { triggerId: string; seen?: DirectTrigger | undefined },
): Promise<object> {
  requireEvents(settings);
  // Left out of the conflict check below, or the trigger's present events would stand in the way
  // of its new ones.
  const itself: IgnoredNotification = { kind: 'lambda', id: triggerId };
  await editNotifications(s3, settings.bucketName, (found) => {
    const entries = found.LambdaFunctionConfigurations ?? [];
    const before = entries.find(({ Id }) => Id === triggerId);
    if (!before) throw codedError('NotFound', 'Trigger not found');
    // The id, the function and other fields stay. Events and Filter are replaced whole, so a
    // prefix missing from the new settings is not carried over.
    const after = { ...before, ...toS3(settings) };
    // Stands before the check against what the user saw: a trigger that is already as asked is no
    // reason to refuse, even if it differs from that.
    if (isSameNotification(before, after)) return found;
    refuseChanged(before, seen);
    refuse(findBucketNotificationConflicts(found, settings, [itself]));
    return withFunctions(
      found,
      entries.map((entry) => (entry === before ? after : entry)),
    );
  }).catch((error) => {
    // Conflicts, a missing trigger and other failures pass through as they are. Only S3's refusal
    // to validate gets the advice, and it keeps its code.
    if (!isUnvalidated(error)) throw error;
    const advice = 'If a trigger of this bucket calls a function that is gone, delete that trigger first.';
    throw codedError(extractAwsErrorCode(error), `${messageOf(error)}. ${advice}`);
  });
  return {};
}

/** Whether S3 has refused a change because it may not call what one of the notifications names. */
export const isUnvalidated = (error: unknown) => messageOf(error).includes('Unable to validate');

/** Keeps what others have made of a trigger since the user saw it. */
export function refuseChanged(found: LambdaFunctionConfiguration, seen: DirectTrigger | undefined): void {
  if (!seen) return;
  // S3 may have a condition that is empty and so is none.
  const now = { ...found, Filter: toNotificationFilter(notificationFilter(found)) };
  // What was seen is laid over what is there now, so only the function, events and filter can
  // differ. Fields that the user was never shown can't cause a refusal.
  if (isSameNotification(now, { ...now, LambdaFunctionArn: seen.functionArn, ...toS3(seen) })) return;
  throw codedError(
    'SettingsChanged',
    'This trigger was changed elsewhere since you saw it. Nothing was changed: look at it again first.',
  );
}

/**
 * Copies the queue, topic and EventBridge settings along, since S3 replaces a bucket's whole
 * notification configuration at each write.
 */
export function withFunctions(
  found: NotificationConfiguration,
  LambdaFunctionConfigurations: LambdaFunctionConfiguration[],
): NotificationConfiguration {
  return { ...found, LambdaFunctionConfigurations };
}

function requireEvents({ events }: TriggerSettings): void {
  requireInput(Array.isArray(events) && events.length > 0, 'Select at least one event');
}

function refuse(conflicts: NotificationConflict[]): void {
  if (conflicts.length > 0) throw new TriggerConflict(conflicts);
}

/**
 * Filter is a key of the result even when no prefix or suffix is given, so spreading this over an
 * entry also displaces its old filter.
 */
const toS3 = ({ events, prefix, suffix }: Omit<TriggerSettings, 'bucketName'>) => ({
  Events: events as Event[],
  Filter: toNotificationFilter({ prefix, suffix }),
});
