/*
 * Translates the settings of a bucket into the Properties of an AWS::S3::Bucket resource. A
 * setting that the bucket lacks becomes undefined instead of an empty object or list, and the YAML
 * writer then drops its key. CORS, lifecycle and notification settings are rebuilt field by field,
 * whereas replication rules keep their raw form and only have some keys renamed. What cannot be
 * said about replication is taken out here and can be asked for separately, so that a template can
 * mention it.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type {
  Notification,
  NotificationConfiguration,
} from '@corvane/bridge/bucket-settings/notifications.ts';
import type { CorsRule } from '@corvane/bridge/permissions/cors.ts';
import { conditionsOf, type IacBucketConfig, kmsKeyOf, unknownRole } from '../bucketConfig.ts';

/** The settings of a bucket by the names that CloudFormation gives them. */
export function cloudFormationBucketProperties(config: IacBucketConfig): object {
  const { versioning, encryption, websiteConfig, publicAccessBlock, corsRules, lifecycleRules } = config;
  return {
    BucketName: config.bucketName,
    // CloudFormation knows no word for a bucket that never kept versions.
    VersioningConfiguration:
      versioning && versioning.status !== 'Disabled' ? { Status: versioning.status } : undefined,
    BucketEncryption: encryption && {
      ServerSideEncryptionConfiguration: [
        {
          ServerSideEncryptionByDefault: {
            SSEAlgorithm: encryption.algorithm,
            KMSMasterKeyID: kmsKeyOf(encryption),
          },
          BucketKeyEnabled: encryption.algorithm === 'aws:kms' ? encryption.bucketKeyEnabled : undefined,
        },
      ],
    },
    WebsiteConfiguration: websiteConfig?.indexDocument && {
      IndexDocument: websiteConfig.indexDocument,
      ErrorDocument: websiteConfig.errorDocument,
    },
    PublicAccessBlockConfiguration: publicAccessBlock && {
      BlockPublicAcls: publicAccessBlock.blockPublicAcls,
      BlockPublicPolicy: publicAccessBlock.blockPublicPolicy,
      IgnorePublicAcls: publicAccessBlock.ignorePublicAcls,
      RestrictPublicBuckets: publicAccessBlock.restrictPublicBuckets,
    },
    CorsConfiguration: corsRules?.length ? { CorsRules: corsRules.map(corsRule) } : undefined,
    LifecycleConfiguration: lifecycleRules?.length
      ? {
          Rules: lifecycleRules.map(lifecycleRule),
          TransitionDefaultMinimumObjectSize: config.smallestObjects,
        }
      : undefined,
    NotificationConfiguration: config.notifications && notificationsOf(config.notifications),
    ReplicationConfiguration: config.replication?.rules.length
      ? {
          Role: config.replication.role ?? unknownRole,
          Rules: config.replication.rules.map(({ raw }) =>
            renameParts({ ...raw, [existingObjects]: undefined }),
          ),
        }
      : undefined,
  };
}

/** CloudFormation takes no empty lists. */
const filled = <Item>(list: readonly Item[] = []) => (list.length ? list : undefined);

/**
 * Besides the spelling of Id, two names differ from those of S3: ExposeHeaders becomes
 * ExposedHeaders, and MaxAgeSeconds becomes MaxAge.
 */
function corsRule(rule: CorsRule): object {
  return {
    Id: rule.ID,
    AllowedMethods: rule.AllowedMethods,
    AllowedOrigins: rule.AllowedOrigins,
    AllowedHeaders: rule.AllowedHeaders,
    ExposedHeaders: rule.ExposeHeaders,
    MaxAge: rule.MaxAgeSeconds,
  };
}

/**
 * Days and dates are both passed on as they are, and whichever the rule lacks stays undefined and
 * is not written.
 */
function lifecycleRule(rule: LifecycleRule): object {
  // CloudFormation has no Filter in lifecycle rules, so the conditions stand directly on the rule.
  // The tags must be a list, even if an empty one, as they are mapped below.
  const { prefix, tags, objectSizeGreaterThan, objectSizeLessThan } = conditionsOf(rule);
  const { expiration, noncurrentVersionExpiration: old, abortIncompleteMultipartUpload: unfinished } = rule;
  // A rule without a status counts as enabled. One that expires old versions after 365 days but
  // keeps 5 of them gets NoncurrentDays: 365 and NewerNoncurrentVersions: 5.
  return {
    Id: rule.id,
    Status: rule.status ?? 'Enabled',
    Prefix: prefix,
    TagFilters: filled(tags.map(({ key, value }) => ({ Key: key, Value: value }))),
    // These are texts there.
    ObjectSizeGreaterThan: objectSizeGreaterThan?.toString(),
    ObjectSizeLessThan: objectSizeLessThan?.toString(),
    ExpirationInDays: expiration?.days,
    ExpirationDate: expiration?.date,
    ExpiredObjectDeleteMarker: expiration?.expiredObjectDeleteMarker,
    NoncurrentVersionExpiration: old && {
      NoncurrentDays: old.noncurrentDays,
      NewerNoncurrentVersions: old.newerNoncurrentVersions,
    },
    Transitions: filled(
      rule.transitions?.map(({ days, date, storageClass }) => ({
        TransitionInDays: days,
        TransitionDate: date,
        StorageClass: storageClass,
      })),
    ),
    NoncurrentVersionTransitions: filled(
      rule.noncurrentVersionTransitions?.map((transition) => ({
        TransitionInDays: transition.noncurrentDays,
        NewerNoncurrentVersions: transition.newerNoncurrentVersions,
        StorageClass: transition.storageClass,
      })),
    ),
    AbortIncompleteMultipartUpload: unfinished && { DaysAfterInitiation: unfinished.daysAfterInitiation },
  };
}

function notificationsOf(notifications: NotificationConfiguration): object | undefined {
  const { lambdaConfigurations, queueConfigurations, topicConfigurations } = notifications;
  // EventBridge is either written as enabled or not at all, so that false does not count as
  // content in the check below.
  const found = {
    LambdaConfigurations: listOf(lambdaConfigurations, (each) => ({ Function: each.lambdaFunctionArn })),
    QueueConfigurations: listOf(queueConfigurations, (each) => ({ Queue: each.queueArn })),
    TopicConfigurations: listOf(topicConfigurations, (each) => ({ Topic: each.topicArn })),
    EventBridgeConfiguration: notifications.eventBridgeConfiguration.enabled
      ? { EventBridgeEnabled: true }
      : undefined,
  };
  // With all four undefined there is nothing to configure, and an object of undefined values would
  // still be written as an empty one. This happens in SAM templates for buckets that only call
  // functions, as their list is emptied beforehand.
  return Object.values(found).some(Boolean) ? found : undefined;
}

/** CloudFormation wants an entry for each event. */
function listOf<Kind extends Notification>(
  configurations: readonly Kind[],
  destinationOf: (configuration: Kind) => object,
): readonly object[] | undefined {
  // A configuration for Put and Copy gives two entries with the same destination and filter. One
  // without events gives none.
  const entries = configurations.flatMap((configuration) =>
    configuration.events.map((event) => ({
      Event: event,
      ...destinationOf(configuration),
      Filter: keyFilter(configuration),
    })),
  );
  // Undefined for no entries, which is how notificationsOf sees that a kind of destination is
  // unused.
  return filled(entries);
}

/** For which keys S3 tells of an event; nothing for all. */
export function keyFilter({ filter }: Notification): object | undefined {
  // An empty list of filters means the same as none. A prefix of 'in/' becomes { S3Key: { Rules:
  // [{ Name: 'prefix', Value: 'in/' }] } }.
  return filter?.length
    ? { S3Key: { Rules: filter.map(({ name, value }) => ({ Name: name, Value: value })) } }
    : undefined;
}

/** The part of a replication rule that CloudFormation does not know. */
const existingObjects = 'ExistingObjectReplication';

/** Whether the bucket also copies what was there before its rules. */
export const copiesExistingObjects = ({ replication }: IacBucketConfig) =>
  replication?.rules.some(({ raw }) => existingObjects in raw) === true;

/** CloudFormation has the names of S3, but for these. */
const otherNames: Record<string, string> = { ID: 'Id', Tag: 'TagFilter', Tags: 'TagFilters' };

/**
 * Renames keys at every depth and leaves values alone: { And: { Tags: [{ Key: 'a' }] } } becomes {
 * And: { TagFilters: [{ Key: 'a' }] } }. The original is not changed, as lists and objects are
 * built anew.
 */
function renameParts(value: unknown): unknown {
  // Lists must come before the check for objects, or they would become objects with the keys 0, 1
  // and so on.
  if (Array.isArray(value)) return value.map(renameParts);
  // The type of null is 'object' too, and Object.entries would throw on it. The undefined that
  // replaces ExistingObjectReplication also passes through here and is dropped when the YAML is
  // written.
  if (typeof value !== 'object' || value === null) return value;
  // Names that are not in the table stay as they are, so elements that S3 adds later pass through
  // under their own names.
  return Object.fromEntries(
    Object.entries(value).map(([name, inner]) => [otherNames[name] ?? name, renameParts(inner)]),
  );
}
