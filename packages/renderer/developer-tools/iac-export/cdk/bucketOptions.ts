/*
 * Turns a bucket's configuration into the options of the CDK's Bucket, as values that hold no
 * language yet: plain data next to Code, Call and Options from code.ts. Whatever does not apply
 * becomes undefined, which writeFields later drops, so an absent setting leaves no trace in the
 * stack. Nested lifecycle rules are built the same way, with small helpers for days, dates and
 * storage classes. Settings whose value has no counterpart in the CDK are reported as plain
 * phrases instead, and both sides rest on the same lookups, so that a value is either written or
 * reported.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { conditionsOf, type IacBucketConfig } from '../bucketConfig.ts';
import { Call, Code, classNamed, Options } from './code.ts';
import { cdkEncryptionKind, kmsKeyExpression } from './encryption.ts';

/** The settings of a bucket by the names that the CDK gives them. */
export function bucketOptions(config: IacBucketConfig): Record<string, unknown> {
  const { versioning, encryption, websiteConfig, publicAccessBlock, corsRules, lifecycleRules } = config;
  // Undefined both without encryption and for an algorithm that the CDK does not know; the second
  // case is told by unknownOptions.
  const kind = encryption && cdkEncryptionKind(encryption);
  // The error document below depends on this one, because the CDK refuses an error document
  // without an index document.
  const index = websiteConfig?.indexDocument;
  // False is turned into undefined by "|| undefined", so a flag is written only when it is on.
  // Empty lists of rules are left out likewise. The order of the members is the order of the lines
  // in the stack.
  return {
    bucketName: config.bucketName,
    removalPolicy: new Code('RemovalPolicy.RETAIN'),
    versioned: versioning?.status === 'Enabled' || undefined,
    encryption: kind && new Code(`s3.BucketEncryption.${kind}`),
    encryptionKey: encryption && kmsKeyExpression(encryption, config.region),
    bucketKeyEnabled: (encryption?.algorithm === 'aws:kms' && encryption.bucketKeyEnabled) || undefined,
    websiteIndexDocument: index,
    websiteErrorDocument: index && websiteConfig?.errorDocument,
    blockPublicAccess: publicAccessBlock && new Options('s3.BlockPublicAccess', publicAccessBlock, true),
    cors: corsRules?.length
      ? corsRules.map(
          (rule) =>
            new Options('s3.CorsRule', {
              id: rule.ID,
              allowedMethods: rule.AllowedMethods?.map(methodNamed),
              allowedOrigins: rule.AllowedOrigins,
              allowedHeaders: rule.AllowedHeaders,
              exposedHeaders: rule.ExposeHeaders,
              maxAge: rule.MaxAgeSeconds,
            }),
        )
      : undefined,
    lifecycleRules: lifecycleRules?.length ? lifecycleRules.map(lifecycleRule) : undefined,
    transitionDefaultMinimumObjectSize: lifecycleRules?.length ? smallestObjects(config) : undefined,
    eventBridgeEnabled: config.notifications?.eventBridgeConfiguration.enabled || undefined,
  };
}

/** What the bucket has, but the CDK has no word for. */
export function unknownOptions(config: IacBucketConfig): string[] {
  const { encryption, smallestObjects: size } = config;
  // A size counts as unknown only if there is one and the lookup finds no member for it, so a
  // missing size is not reported.
  return [
    ...(encryption && !cdkEncryptionKind(encryption)
      ? [`default encryption with ${encryption.algorithm}`]
      : []),
    ...(size && !smallestObjects(config) ? [`from which size on objects are moved (${size})`] : []),
  ];
}

/**
 * Gives undefined for a missing size as well as for an unknown one; callers that must tell them
 * apart look at the size itself.
 */
function smallestObjects({ smallestObjects: size }: IacBucketConfig): Code | undefined {
  const members: Record<string, string> = {
    all_storage_classes_128K: 'ALL_STORAGE_CLASSES_128_K',
    varies_by_storage_class: 'VARIES_BY_STORAGE_CLASS',
  };
  const member = members[size ?? ''];
  return member ? new Code(`s3.TransitionDefaultMinimumObjectSize.${member}`) : undefined;
}

function lifecycleRule(rule: LifecycleRule): Options {
  // What remains in conditions (prefix and both size limits) already has the CDK's names and is
  // spread as it is. Tags are taken out because the CDK wants them as one object: a tag with key
  // "team" and value "a" becomes { team: "a" }.
  const { tags, ...conditions } = conditionsOf(rule);
  const { expiration, noncurrentVersionExpiration: old, abortIncompleteMultipartUpload: unfinished } = rule;
  // Stays undefined where the rule has no list; an empty list is dropped further down.
  const transitions = rule.transitions?.map(
    ({ days, date, storageClass }) =>
      new Options('s3.Transition', {
        transitionAfter: inDays(days),
        transitionDate: atDate(date),
        storageClass: storageClassNamed(storageClass),
      }),
  );
  const oldTransitions = rule.noncurrentVersionTransitions?.map(
    (transition) =>
      new Options('s3.NoncurrentVersionTransition', {
        transitionAfter: inDays(transition.noncurrentDays),
        noncurrentVersionsToRetain: transition.newerNoncurrentVersions,
        storageClass: storageClassNamed(transition.storageClass),
      }),
  );
  // Any status but "Disabled" counts as enabled, also a missing one.
  return new Options('s3.LifecycleRule', {
    id: rule.id,
    enabled: rule.status !== 'Disabled',
    ...conditions,
    tagFilters: tags.length ? Object.fromEntries(tags.map(({ key, value }) => [key, value])) : undefined,
    expiration: inDays(expiration?.days),
    expirationDate: atDate(expiration?.date),
    expiredObjectDeleteMarker: expiration?.expiredObjectDeleteMarker,
    noncurrentVersionExpiration: inDays(old?.noncurrentDays),
    noncurrentVersionsToRetain: old?.newerNoncurrentVersions,
    transitions: transitions?.length ? transitions : undefined,
    noncurrentVersionTransitions: oldTransitions?.length ? oldTransitions : undefined,
    abortIncompleteMultipartUploadAfter: inDays(unfinished?.daysAfterInitiation),
  });
}

/** Servers may answer anything: only a name becomes code. */
const methodNamed = (method: string) =>
  /^[A-Z]+$/.test(method) ? new Code(`s3.HttpMethods.${method}`) : method;

/**
 * Compares with undefined and not by truthiness, since zero is a valid number of days: 0 gives
 * Duration.days(0).
 */
const inDays = (days: number | undefined) =>
  days === undefined ? undefined : new Call(new Code('Duration.days'), days);

/**
 * Older Pythons cannot read a trailing Z in fromisoformat, while both languages read an offset.
 * "2030-01-01T00:00:00Z" becomes "2030-01-01T00:00:00+00:00", which is the same moment.
 */
const atDate = (date: string | undefined) =>
  date === undefined
    ? undefined
    : new Call(new Code('new Date', 'datetime.fromisoformat'), date.replace('Z', '+00:00'));

/** The CDK has no members by the names of S3. */
const storageClassNamed = (name: string | undefined) =>
  name === undefined ? undefined : new Call(classNamed('s3.StorageClass'), name);
