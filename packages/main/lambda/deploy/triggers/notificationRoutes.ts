import type {
  Event,
  LambdaFunctionConfiguration,
  NotificationConfiguration,
  QueueConfiguration,
} from '@aws-sdk/client-s3';
import type { DeployParams } from '@corvane/bridge/lambda/deployParams.ts';
import type { NotificationConflict } from '@corvane/bridge/lambda/notificationConflicts.ts';
import { isSameNotification } from '../../../bucket-settings/index.ts';
import {
  describeNotification,
  findBucketNotificationConflicts,
} from '../../notifications/notificationConflicts.ts';
import { toNotificationFilter } from '../../notifications/notificationFilters.ts';
import { type DeployNames, isOfFunction } from '../deployNames.ts';

type Entry = Partial<LambdaFunctionConfiguration & QueueConfiguration>;
type List = 'LambdaFunctionConfigurations' | 'QueueConfigurations';

/** What a deploy makes of a bucket's notifications. All that is not its function's own stays. */
interface RoutePlan {
  after: NotificationConfiguration;
  /** All with which the new notification overlaps, or whose id it takes. */
  conflicts: NotificationConflict[];
  /** Those of them that keep the deploy from being made. */
  blocking: NotificationConflict[];
  change: RouteChange;
}

/** A notification, and those in whose place it comes. */
export interface RouteChange {
  list: List;
  added: Entry;
  replaced: Entry[];
}

/** Plans the notification with which a bucket calls its function, or fills the function's queue. */
export function planRoute(
  found: NotificationConfiguration,
  params: DeployParams,
  names: DeployNames,
): RoutePlan {
  const isQueue = params.triggerMode === 'sqs';
  const list: List = isQueue ? 'QueueConfigurations' : 'LambdaFunctionConfigurations';
  const kind = isQueue ? 'sqs' : 'lambda';
  const { notificationId: id } = names;
  const isOwn = (arn: string | undefined) =>
    isQueue ? arn === names.bufferQueue.arn : isOfFunction(arn, names);

  const entries: Entry[] = found[list] ?? [];
  const named = entries.find(({ Id }) => Id === id);
  const isNamedOwn = isOwn(arnOf(named));
  const ignored = isQueue && isNamedOwn ? [{ kind: 'sqs' as const, id }] : [];
  const conflicts = findBucketNotificationConflicts(found, params, ignored);
  if (named && !isNamedOwn && !conflicts.some((each) => each.kind === kind && each.id === id)) {
    const told = describeNotification({ ...named, LambdaFunctionArn: arnOf(named) });
    conflicts.push({ ...told, kind, destinationArn: told.functionArn });
  }
  // A queue of the same function would have the upload handled twice, and S3 refuses both.
  const blocking = conflicts.filter((each) => isQueue || each.kind !== 'lambda' || !isOwn(each.functionArn));

  const added: Entry = {
    Id: id,
    ...(isQueue ? { QueueArn: names.bufferQueue.arn } : { LambdaFunctionArn: names.targetArn }),
    Events: params.events as Event[],
    Filter: toNotificationFilter(params),
  };
  const replaced = entries.filter(
    ({ Id }) => Id === id || conflicts.some((each) => each.kind === kind && each.id === Id),
  );
  const isInPlace = replaced.length === 1 && isSameNotification(replaced[0]!, added);
  const rest = entries.filter((entry) => !replaced.includes(entry));
  return {
    after: isInPlace ? found : { ...found, [list]: [...rest, added] },
    conflicts,
    blocking,
    change: { list, added, replaced },
  };
}

/** Takes a notification back, and keeps all that others have changed since. */
export function withoutRoute(
  found: NotificationConfiguration,
  { list, added, replaced }: RouteChange,
): NotificationConfiguration {
  const entries: Entry[] = found[list] ?? [];
  const own = entries.find(({ Id }) => Id === added.Id);
  // It was never made.
  if (own && replaced.some((entry) => isSameNotification(entry, own))) return found;
  if (own && !isSameNotification(own, added)) {
    throw new Error(
      'Bucket notifications changed during deployment; retained the current routes for manual review.',
    );
  }
  const rest = entries.filter((entry) => entry !== own);
  const missing = replaced.filter(({ Id }) => !rest.some((entry) => entry.Id === Id));
  return own || missing.length > 0 ? { ...found, [list]: [...rest, ...missing] } : found;
}

export function arnOf(entry: Entry | undefined): string | undefined {
  return entry?.LambdaFunctionArn ?? entry?.QueueArn;
}
