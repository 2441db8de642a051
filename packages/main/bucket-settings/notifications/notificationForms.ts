/*
 * Translates the notifications of a bucket between the shape of the S3 client and the one the
 * window works with. In both directions one inner helper handles what the three kinds share, and
 * each kind then adds its own ARN. The `FilterForm` from the caller decides how the values of key
 * conditions are converted. Members that the window's shape does not have are dropped on the way
 * out, so a round trip can lose some; `planChange` therefore puts back the found entry where
 * nothing was edited.
 */
import type {
  Event,
  FilterRule,
  LambdaFunctionConfiguration,
  QueueConfiguration,
  NotificationConfiguration as S3Configuration,
  TopicConfiguration,
} from '@aws-sdk/client-s3';
import type {
  Notification,
  NotificationConfiguration,
} from '@corvane/bridge/bucket-settings/notifications.ts';
import type { FilterForm } from './keyFilters.ts';

/** A notification of any kind, as S3 has it. */
export type S3Notification = Partial<LambdaFunctionConfiguration & QueueConfiguration & TopicConfiguration>;

/** The notifications of a bucket as the window knows them. */
export function fromS3(found: S3Configuration, { read }: FilterForm): NotificationConfiguration {
  const commonFromS3 = ({ Id, Events = [], Filter }: S3Notification): Notification => {
    // S3 may call a rule "Prefix" that has come as "prefix".
    const ruleOf = ({ Name, Value = '' }: FilterRule) => ({
      name: Name?.toLowerCase() ?? '',
      value: read(Value),
    });
    // Without a filter this stays undefined, not an empty list.
    return { id: Id, events: Events, filter: Filter?.Key?.FilterRules?.map(ruleOf) };
  };
  // A kind that S3 leaves out becomes an empty list. EventBridge counts as enabled by its mere
  // presence, since its configuration may be an empty object.
  return {
    lambdaConfigurations: (found.LambdaFunctionConfigurations ?? []).map((entry) => ({
      ...commonFromS3(entry),
      lambdaFunctionArn: entry.LambdaFunctionArn ?? '',
    })),
    queueConfigurations: (found.QueueConfigurations ?? []).map((entry) => ({
      ...commonFromS3(entry),
      queueArn: entry.QueueArn ?? '',
    })),
    topicConfigurations: (found.TopicConfigurations ?? []).map((entry) => ({
      ...commonFromS3(entry),
      topicArn: entry.TopicArn ?? '',
    })),
    eventBridgeConfiguration: { enabled: found.EventBridgeConfiguration !== undefined },
  };
}

/** What the window knows of notifications, as S3 takes it. */
export function toS3(known: Partial<NotificationConfiguration>, { write }: FilterForm): S3Configuration {
  const commonToS3 = ({ id, events, filter }: Notification) => {
    const rules = filter?.map(({ name, value }) => ({
      Name: name as FilterRule['Name'],
      Value: write(value),
    }));
    // An empty list of rules gives no `Filter` at all, just like a missing one.
    return {
      Id: id,
      Events: events as Event[],
      Filter: rules?.length ? { Key: { FilterRules: rules } } : undefined,
    };
  };
  // A missing list stays undefined, which `editsOf` takes as "leave alone", while an empty one
  // stays empty and removes its kind. `enabled: false` becomes undefined like a missing member, so
  // it cannot switch EventBridge off.
  return {
    LambdaFunctionConfigurations: known.lambdaConfigurations?.map((entry) => ({
      ...commonToS3(entry),
      LambdaFunctionArn: entry.lambdaFunctionArn,
    })),
    QueueConfigurations: known.queueConfigurations?.map((entry) => ({
      ...commonToS3(entry),
      QueueArn: entry.queueArn,
    })),
    TopicConfigurations: known.topicConfigurations?.map((entry) => ({
      ...commonToS3(entry),
      TopicArn: entry.topicArn,
    })),
    EventBridgeConfiguration: known.eventBridgeConfiguration?.enabled === true ? {} : undefined,
  };
}
