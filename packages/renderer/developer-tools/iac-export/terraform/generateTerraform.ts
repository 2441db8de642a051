/*
 * Turns a bucket's set-up into one Terraform text: provider, bucket, a resource for each setting
 * that is there, and outputs. Settings are shaped into plain `Body` records, which `block` writes
 * with their texts escaped, while `Code` carries the references that must stay live. A setting
 * that is absent ends as a falsy value and drops out before the pieces are joined. The preface is
 * made last, since it names literals found in the finished text.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { Notification } from '@corvane/bridge/bucket-settings/notifications.ts';
import { conditionsOf, type IacBucketConfig, kmsKeyOf, unknownRole } from '../bucketConfig.ts';
import { terraformIdentifier } from '../names.ts';
import { parsePolicy, referToBucket } from '../policyDocument.ts';
import { prefaceOf } from '../preface.ts';
import { type Body, block, Code, quote, toHcl } from './hcl.ts';

/** The set-up of a bucket as a Terraform configuration, with a resource for each setting. */
export function generateTerraform(config: IacBucketConfig): string {
  const { bucketName, region, versioning, encryption, websiteConfig, publicAccessBlock } = config;
  const name = terraformIdentifier(bucketName);
  // A reference, not the name as text, so that Terraform makes the bucket before the settings that
  // hang on it.
  const bucket = new Code(`aws_s3_bucket.${name}.id`);
  const resource = (type: string, body: Body) => block(`resource "${type}" "${name}"`, body);
  // Hands a falsy body back as it is, such as the 0 of an empty rule list, and `filter(Boolean)`
  // then drops it.
  const setting = (type: string, body: Body | undefined | '' | false | 0) =>
    body && resource(`aws_s3_bucket_${type}`, { bucket, ...body });
  const output = (id: string, description: string, attribute: string) =>
    block(`output "${id}"`, { description, value: new Code(`aws_s3_bucket.${name}.${attribute}`) });

  const text = [
    block('terraform', {
      required_version: '>= 1.5',
      required_providers: {
        aws: new Code('{\n      source  = "hashicorp/aws"\n      version = "~> 5.0"\n    }'),
      },
    }),
    block('provider "aws"', { region }),
    resource('aws_s3_bucket', { bucket: bucketName }).replace(/\}$/, tagsNote),
    setting('versioning', versioning && { versioning_configuration: { status: versioning.status } }),
    setting(
      'server_side_encryption_configuration',
      encryption && {
        rule: {
          bucket_key_enabled: encryption.algorithm === 'aws:kms' ? encryption.bucketKeyEnabled : undefined,
          apply_server_side_encryption_by_default: {
            sse_algorithm: encryption.algorithm,
            kms_master_key_id: kmsKeyOf(encryption),
          },
        },
      },
    ),
    setting(
      'lifecycle_configuration',
      config.lifecycleRules?.length && {
        transition_default_minimum_object_size: config.smallestObjects,
        rule: config.lifecycleRules.map(lifecycleRule),
      },
    ),
    setting(
      'cors_configuration',
      config.corsRules?.length && {
        cors_rule: config.corsRules.map((rule) => ({
          id: rule.ID,
          allowed_methods: rule.AllowedMethods,
          allowed_origins: rule.AllowedOrigins,
          allowed_headers: rule.AllowedHeaders,
          expose_headers: rule.ExposeHeaders,
          max_age_seconds: rule.MaxAgeSeconds,
        })),
      },
    ),
    setting(
      'website_configuration',
      websiteConfig?.indexDocument && {
        index_document: { suffix: websiteConfig.indexDocument },
        error_document: websiteConfig.errorDocument ? { key: websiteConfig.errorDocument } : undefined,
      },
    ),
    setting(
      'public_access_block',
      publicAccessBlock && {
        block_public_acls: publicAccessBlock.blockPublicAcls,
        block_public_policy: publicAccessBlock.blockPublicPolicy,
        ignore_public_acls: publicAccessBlock.ignorePublicAcls,
        restrict_public_buckets: publicAccessBlock.restrictPublicBuckets,
      },
    ),
    setting(
      'policy',
      config.policy !== undefined && {
        policy: new Code(terraformPolicyExpression(config.policy, bucketName, name)),
      },
    ),
    setting('notification', notificationsOf(config)),
    setting(
      'replication_configuration',
      config.replication?.rules.length && {
        role: config.replication.role ?? unknownRole,
        rule: config.replication.rules.map(({ raw }) => inSnakeCase(raw) as Body),
      },
    ),
    output('bucket_id', 'The name of the bucket', 'id'),
    output('bucket_arn', 'The ARN of the bucket', 'arn'),
    output('bucket_domain_name', 'The bucket domain name', 'bucket_domain_name'),
  ]
    .filter(Boolean)
    .join('\n\n');
  const respelled = findRespelled(text).map((literal) => `the exact spelling of ${literal}`);
  return `${prefaceOf(config, '#', respelled)}\n\n${text}`;
}

/**
 * Takes the place of the closing brace of the bucket's resource, so it has to end with a brace of
 * its own.
 */
const tagsNote = `
  # Tags aren't exported; add the bucket's tags here if Terraform should manage them.
}`;

/** The texts that Terraform changes: it joins accents to their letters, which are other keys for S3. */
function findRespelled(text: string): string[] {
  // Steps over escaped characters, so an escaped quote inside a literal does not end it.
  const literals = text.match(/"(?:\\.|[^"\\])*"/g) ?? [];
  // An `e` followed by U+0301 becomes one character in NFC, so that literal is listed, once
  // however often it occurs.
  return [...new Set(literals)].filter((literal) => literal !== literal.normalize('NFC'));
}

/** A policy with all that it has, in which the bucket's own ARN is a reference; a text that is no policy stays one. */
export function terraformPolicyExpression(policy: string, bucketName: string, name: string): string {
  const document = parsePolicy(policy);
  if (!document) return quote(policy);
  const refer = (rest: string) => new Code(`"\${aws_s3_bucket.${name}.arn}${quote(rest).slice(1, -1)}"`);
  const statements = referToBucket(document, bucketName, refer);
  // Two spaces are the depth of the `policy` attribute, so the closing brace lines up with it.
  return `jsonencode(${toHcl({ ...document, Statement: statements }, '  ')})`;
}

/**
 * Shapes one lifecycle rule. Absent parts stay undefined, which `block` leaves out, so a rule
 * without expiration gets no empty block for it.
 */
function lifecycleRule(rule: LifecycleRule): Body {
  const { prefix, tags, objectSizeGreaterThan: above, objectSizeLessThan: below } = conditionsOf(rule);
  const { expiration, noncurrentVersionExpiration: old, abortIncompleteMultipartUpload: unfinished } = rule;
  const sizes = { object_size_greater_than: above, object_size_less_than: below };
  // Zero is a condition too, so the test is for undefined. A prefix with one tag counts 2 and
  // needs `and`; two tags alone do as well, as `tag` holds just one.
  const count = tags.length + [prefix, above, below].filter((each) => each !== undefined).length;
  const several = { prefix, tags: tags.length ? tagMap(tags) : undefined, ...sizes };
  const [tag] = tags;
  // With no condition, or just an empty prefix, the fields of the filter are all undefined, and
  // `block` writes `filter {}`, which covers the whole bucket.
  return {
    id: rule.id,
    status: rule.status ?? 'Enabled',
    filter: count > 1 ? { and: several } : { prefix: prefix || undefined, tag: tag && { ...tag }, ...sizes },
    expiration: expiration && {
      days: expiration.days,
      date: expiration.date && inSeconds(expiration.date),
      expired_object_delete_marker: expiration.expiredObjectDeleteMarker,
    },
    transition: rule.transitions?.map(({ days, date, storageClass }) => ({
      days,
      date: date && inSeconds(date),
      storage_class: storageClass,
    })),
    noncurrent_version_expiration: old && {
      noncurrent_days: old.noncurrentDays,
      newer_noncurrent_versions: old.newerNoncurrentVersions,
    },
    noncurrent_version_transition: rule.noncurrentVersionTransitions?.map((transition) => ({
      noncurrent_days: transition.noncurrentDays,
      newer_noncurrent_versions: transition.newerNoncurrentVersions,
      storage_class: transition.storageClass,
    })),
    abort_incomplete_multipart_upload: unfinished && {
      days_after_initiation: unfinished.daysAfterInitiation,
    },
  };
}

/** Terraform compares it with what AWS answers, which has no fractions. */
const inSeconds = (date: string) => date.replace(/\.\d+(?=Z$)/, '');

/**
 * A `Map` is written as one attribute, `{ "a" = "b" }`, where a plain record would become a nested
 * block. Of equal keys the last one wins.
 */
const tagMap = (tags: readonly { key: string; value: string }[]) =>
  new Map(tags.map(({ key, value }) => [key, value]));

/**
 * Puts the targets of all kinds into one resource, as several notification resources for a bucket
 * would overwrite each other.
 */
function notificationsOf({ notifications }: IacBucketConfig): Body | undefined {
  if (!notifications) return undefined;
  const { lambdaConfigurations, queueConfigurations, topicConfigurations } = notifications;
  const isOn = notifications.eventBridgeConfiguration.enabled;
  // Lists that are all empty would otherwise leave a notification resource with nothing in it but
  // the bucket.
  if (!isOn && ![lambdaConfigurations, queueConfigurations, topicConfigurations].some(({ length }) => length))
    return undefined;
  // Rule names are compared in lower case, so `Prefix` and `prefix` both count; without a filter
  // both fields are undefined and left out.
  const shared = ({ id, events, filter = [] }: Notification) => ({
    id,
    events,
    filter_prefix: filter.find(({ name }) => name.toLowerCase() === 'prefix')?.value,
    filter_suffix: filter.find(({ name }) => name.toLowerCase() === 'suffix')?.value,
  });
  // `false` would be written out, so it becomes undefined here; `block` drops empty lists by
  // itself.
  return {
    eventbridge: isOn || undefined,
    lambda_function: lambdaConfigurations.map((each) => ({
      lambda_function_arn: each.lambdaFunctionArn,
      ...shared(each),
    })),
    queue: queueConfigurations.map((each) => ({ queue_arn: each.queueArn, ...shared(each) })),
    topic: topicConfigurations.map((each) => ({ topic_arn: each.topicArn, ...shared(each) })),
  };
}

/** Terraform has the names of S3 in its own spelling, and tags in a map. */
function inSnakeCase(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  // `DeleteMarkerReplication` becomes `delete_marker_replication`, and `ID`, with no small letter
  // before a capital, simply `id`. The value of `Tags` turns into a map instead of being descended
  // into, so the tags' own keys keep their spelling.
  return Object.fromEntries(
    Object.entries(value).map(([name, inner]) => [
      name.replace(/([a-z])([A-Z])/g, '$1_$2').toLowerCase(),
      name === 'Tags'
        ? tagMap(
            (inner as { Key: string; Value: string }[]).map(({ Key: key, Value: v }) => ({ key, value: v })),
          )
        : inSnakeCase(inner),
    ]),
  );
}
