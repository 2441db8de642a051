/*
 * Brings a bucket and the texts generated from it into one neutral form, `Said`, so that tests can
 * compare them field by field. Each `saidBy` function unpacks its own format, takes the settings
 * through `readTable` with its column of `tables`, and the events through `eventOf` and `inOrder`.
 * References to the bucket become its plain ARN and escapes are undone, while a live mark left in
 * a template's reference or a Terraform text makes the reading throw. Templates have to pass
 * through `readYaml` first, since `saidByTemplate` relies on its `LIVE` records.
 */
import { execFileSync } from 'node:child_process';
import { parse } from '@cdktf/hcl2json';
import { conditionsOf, type IacBucketConfig, kmsKeyOf } from './bucketConfig.ts';
import type { MadeBucket } from './cdk/testStacks.ts';

// biome-ignore lint/suspicious/noExplicitAny: what a parser has read may have any form.
type Read = any;

/** What a bucket or a text says, in one form for all. What is empty or off counts as not said. */
interface Said {
  /**
   * Keyed by the first column of `tables`, whichever format was read.
   */
  settings: Read;
  /** The event, who is told, and for which keys. */
  events: string[];
  policy: Read;
  /**
   * Left out by the CDK reading, so a test has to compare it apart.
   */
  replication?: Read;
}

/**
 * How the bucket itself, CloudFormation, the CDK and Terraform name the same. Behind a colon stands the table for each item of
 * a list, and behind a bar the place where it is otherwise.
 */
const tables: Record<string, string> = {
  settings: `
    versioning.status             VersioningConfiguration.Status        versioning              versioning.versioning_configuration.status
    encryption.algorithm          BucketEncryption.ServerSideEncryptionConfiguration.ServerSideEncryptionByDefault.SSEAlgorithm    algorithm       server_side_encryption_configuration.rule.apply_server_side_encryption_by_default.sse_algorithm
    encryption.kmsKeyId           BucketEncryption.ServerSideEncryptionConfiguration.ServerSideEncryptionByDefault.KMSMasterKeyID  encryptionKey   server_side_encryption_configuration.rule.apply_server_side_encryption_by_default.kms_master_key_id
    encryption.bucketKeyEnabled   BucketEncryption.ServerSideEncryptionConfiguration.BucketKeyEnabled  bucketKeyEnabled  server_side_encryption_configuration.rule.bucket_key_enabled
    websiteConfig.indexDocument   WebsiteConfiguration.IndexDocument    websiteIndexDocument    website_configuration.index_document.suffix
    websiteConfig.errorDocument   WebsiteConfiguration.ErrorDocument    websiteErrorDocument    website_configuration.error_document.key
    publicAccessBlock.blockPublicAcls        PublicAccessBlockConfiguration.BlockPublicAcls        blockPublicAccess.blockPublicAcls        public_access_block.block_public_acls
    publicAccessBlock.blockPublicPolicy      PublicAccessBlockConfiguration.BlockPublicPolicy      blockPublicAccess.blockPublicPolicy      public_access_block.block_public_policy
    publicAccessBlock.ignorePublicAcls       PublicAccessBlockConfiguration.IgnorePublicAcls       blockPublicAccess.ignorePublicAcls       public_access_block.ignore_public_acls
    publicAccessBlock.restrictPublicBuckets  PublicAccessBlockConfiguration.RestrictPublicBuckets  blockPublicAccess.restrictPublicBuckets  public_access_block.restrict_public_buckets
    smallestObjects               LifecycleConfiguration.TransitionDefaultMinimumObjectSize  transitionDefaultMinimumObjectSize  lifecycle_configuration.transition_default_minimum_object_size
    corsRules:cors                CorsConfiguration.CorsRules:cors      cors:cors               cors_configuration.cors_rule:cors
    lifecycleRules:lifecycle      LifecycleConfiguration.Rules:lifecycle  lifecycleRules:lifecycle  lifecycle_configuration.rule:lifecycle
    notifications.eventBridgeConfiguration.enabled  NotificationConfiguration.EventBridgeConfiguration.EventBridgeEnabled  eventBridgeEnabled  notification.eventbridge`,
  cors: `
    ID              Id              id              id
    AllowedMethods  AllowedMethods  allowedMethods  allowed_methods
    AllowedOrigins  AllowedOrigins  allowedOrigins  allowed_origins
    AllowedHeaders  AllowedHeaders  allowedHeaders  allowed_headers
    ExposeHeaders   ExposedHeaders  exposedHeaders  expose_headers
    MaxAgeSeconds   MaxAge          maxAge          max_age_seconds`,
  lifecycle: `
    id                     Id                     id                 id
    status                 Status                 enabled            status
    prefix                 Prefix                 prefix             filter.and.prefix|filter.prefix
    tags                   TagFilters             tagFilters         filter.and.tags|filter.tag
    objectSizeGreaterThan  ObjectSizeGreaterThan  objectSizeGreaterThan  filter.and.object_size_greater_than|filter.object_size_greater_than
    objectSizeLessThan     ObjectSizeLessThan     objectSizeLessThan     filter.and.object_size_less_than|filter.object_size_less_than
    expiration.days        ExpirationInDays       expiration.days    expiration.days
    expiration.date        ExpirationDate         expirationDate     expiration.date
    expiration.expiredObjectDeleteMarker  ExpiredObjectDeleteMarker  expiredObjectDeleteMarker  expiration.expired_object_delete_marker
    noncurrentVersionExpiration.noncurrentDays  NoncurrentVersionExpiration.NoncurrentDays  noncurrentVersionExpiration.days  noncurrent_version_expiration.noncurrent_days
    noncurrentVersionExpiration.newerNoncurrentVersions  NoncurrentVersionExpiration.NewerNoncurrentVersions  noncurrentVersionsToRetain  noncurrent_version_expiration.newer_noncurrent_versions
    abortIncompleteMultipartUpload.daysAfterInitiation  AbortIncompleteMultipartUpload.DaysAfterInitiation  abortIncompleteMultipartUploadAfter.days  abort_incomplete_multipart_upload.days_after_initiation
    transitions:move       Transitions:move       transitions:move   transition:move
    noncurrentVersionTransitions:moveOld  NoncurrentVersionTransitions:moveOld  noncurrentVersionTransitions:moveOld  noncurrent_version_transition:moveOld`,
  move: `
    days          TransitionInDays  transitionAfter.days       days
    date          TransitionDate    transitionDate             date
    storageClass  StorageClass      storageClass.StorageClass  storage_class`,
  moveOld: `
    noncurrentDays           TransitionInDays         transitionAfter.days        noncurrent_days
    newerNoncurrentVersions  NewerNoncurrentVersions  noncurrentVersionsToRetain  newer_noncurrent_versions
    storageClass             StorageClass             storageClass.StorageClass   storage_class`,
};

/**
 * Reads one table for one format: column 0 is the bucket, 1 CloudFormation, 2 the CDK and 3
 * Terraform. The keys of the result come from column 0, so readings of different formats can be
 * compared directly.
 */
function readTable(name: string, column: number, from: Read): object {
  // Any run of white space parts the columns, so a path must not contain a space and a row needs
  // all four.
  const rows = tables[name]!.trim()
    .split('\n')
    .map((row) => row.trim().split(/\s+/));
  return Object.fromEntries(
    rows.map((row) => {
      // `transition:move` splits into the path `transition` and the table `move`; without a colon
      // there is no table.
      const [paths = '', table] = row[column]!.split(':');
      // Takes the first alternative that leads somewhere: a Terraform rule with nothing but a
      // prefix has no `filter.and`, so `filter.prefix` is read. A list on the way is entered at
      // its first item, as the Terraform parser gives blocks as lists; a list at the end of the
      // path stays whole.
      const value = paths
        .split('|')
        .map((path) => path.split('.').reduce((at, step) => (Array.isArray(at) ? at[0] : at)?.[step], from))
        .find((found) => found !== undefined);
      return [
        row[0],
        table ? filled(value)?.map((item: Read) => readTable(table, column, item)) : leafOf(value),
      ];
    }),
  );
}

const filled = (list: Read) => (list?.length ? list : undefined);

/** Numbers may be texts, and tags a list or a map. */
function leafOf(value: Read): Read {
  // `Disabled` and `false` are both dropped, so a CDK rule that is `enabled: false` equals one
  // with the status `Disabled`. The number 0 is kept, as it is a condition of its own.
  if (value === undefined || value === '' || value === false || value === 'Disabled') return undefined;
  if (Array.isArray(value) && typeof value[0] === 'string') return value.map(leafOf);
  // A list of tags becomes a record, so their order no longer counts and either spelling of key
  // and value fits.
  if (Array.isArray(value))
    return value.length
      ? Object.fromEntries(value.map((tag) => [tag.key ?? tag.Key, tag.value ?? tag.Value]))
      : undefined;
  if (typeof value === 'object') return value;
  // `Enabled` becomes `true` to match the CDK's boolean, a number becomes its text, and
  // `2030-01-01T00:00:00.000Z` loses its `.000`.
  const text = String(value === 'Enabled' ? true : value).replace(/\.000Z$/, 'Z');
  // The CDK names enum members: `HttpMethods.GET` is read as `GET`.
  const word = /^(?:HttpMethods|TransitionDefaultMinimumObjectSize)\.(.+)$/.exec(text)?.[1] ?? text;
  // Makes `all_storage_classes_128K` and `ALL_STORAGE_CLASSES_128_K` the same
  // `allstorageclasses128k`.
  return /^(all|varies)_.*storage_class/i.test(word) ? word.toLowerCase().replaceAll('_', '') : word;
}

/**
 * `s3:ObjectCreated:Put` and `EventType.OBJECT_CREATED_PUT` both become `OBJECTCREATEDPUT`. The
 * result is a text so that a `Set` can drop repeated events; an empty and a missing filter are the
 * same.
 */
const eventOf = (event: string, to: string, prefix?: string, suffix?: string) =>
  JSON.stringify([
    event.replace(/^s3:|^EventType|[^a-z]/gi, '').toUpperCase(),
    to,
    prefix || '',
    suffix || '',
  ]);
/** Accents that are joined to their letters change nothing about the order. */
const inOrder = (events: readonly string[]) =>
  [...new Set(events)].sort((one, other) => (one.normalize() < other.normalize() ? -1 : 1));

/** The bucket as it is. */
export function saidByBucket(config: IacBucketConfig): Said {
  const { encryption, notifications, policy, replication } = config;
  // Lifts filter conditions onto the rule, where the table looks for them. The smallest object
  // size counts only beside lifecycle rules, and the bucket key only with `aws:kms`, the same
  // cases in which the Terraform generator writes them.
  const bucket = {
    ...config,
    lifecycleRules: config.lifecycleRules?.map((rule) => ({ ...rule, ...conditionsOf(rule) })),
    smallestObjects: config.lifecycleRules?.length ? config.smallestObjects : undefined,
    encryption: encryption && {
      ...encryption,
      kmsKeyId: kmsKeyOf(encryption),
      bucketKeyEnabled: encryption.algorithm === 'aws:kms' && encryption.bucketKeyEnabled,
    },
  };
  const {
    lambdaConfigurations = [],
    queueConfigurations = [],
    topicConfigurations = [],
  } = notifications ?? {};
  const calls = [
    ...lambdaConfigurations.map((each) => ({ ...each, to: each.lambdaFunctionArn })),
    ...queueConfigurations.map((each) => ({ ...each, to: each.queueArn })),
    ...topicConfigurations.map((each) => ({ ...each, to: each.topicArn })),
  ];
  return {
    settings: readTable('settings', 0, bucket),
    events: inOrder(
      calls.flatMap(({ events, to, filter = [] }) =>
        events.map((event) =>
          eventOf(
            event,
            to,
            ...['prefix', 'suffix'].map((part) => filter.find(({ name }) => name === part)?.value),
          ),
        ),
      ),
    ),
    policy: policy && policyOf(JSON.parse(policy)),
    replication: replication && {
      role: replication.role,
      rules: replication.rules.map(({ raw }) => partOf(raw)),
    },
  };
}

/** One statement may stand without a list. */
const policyOf = ({ Version = '2008-10-17', Id, Statement }: Read) => ({
  Version,
  Id,
  Statement: [Statement].flat(),
});

/** A part of a replication rule, whose names differ only in their spelling. */
function partOf(value: Read): Read {
  // The parser wraps a Terraform block in a list, so the first item stands for the whole. Tags
  // cannot go this way, as all but one would be lost; they go through `leafOf`.
  const [only] = [value].flat();
  if (typeof only !== 'object') return String(only);
  return Object.fromEntries(
    Object.entries(only).map(([name, inner]) => {
      // `DeleteMarkerReplication` and `delete_marker_replication` meet as
      // `deletemarkerreplication`, and CloudFormation's `TagFilter` becomes `tag`.
      const known = name.toLowerCase().replaceAll('_', '').replace('tagfilter', 'tag');
      return [known, known === 'tags' ? leafOf(inner) : partOf(inner)];
    }),
  );
}

/** A CloudFormation or SAM template, with its references as `readYaml` gives them. */
export function saidByTemplate(template: Read, { bucketName, notifications }: IacBucketConfig): Said {
  const resources: Read[] = Object.values(template.Resources);
  // Keeps the order of the template, on which the pairing of SAM functions with lambda
  // configurations by index depends.
  const propertiesOf = (type: string) =>
    resources.filter(({ Type }) => Type === type).map(({ Properties }) => Properties);
  const [bucket] = propertiesOf('AWS::S3::Bucket');
  const {
    LambdaConfigurations = [],
    QueueConfigurations = [],
    TopicConfigurations = [],
  } = bucket.NotificationConfiguration ?? {};
  // Its functions are new ones in the place of those that the bucket calls.
  const functions = propertiesOf('AWS::Serverless::Function').flatMap(({ Events }, index) =>
    Events.S3Event.Properties.Events.map((Event: string) => ({
      Event,
      Function: notifications?.lambdaConfigurations[index]?.lambdaFunctionArn,
      Filter: Events.S3Event.Properties.Filter,
    })),
  );
  const calls: Read[] = [
    ...LambdaConfigurations,
    ...QueueConfigurations,
    ...TopicConfigurations,
    ...functions,
  ];
  const [policy] = propertiesOf('AWS::S3::BucketPolicy');
  const { Role: role, Rules: rules = [] } = bucket.ReplicationConfiguration ?? {};
  return {
    settings: readTable('settings', 1, bucket),
    events: inOrder(
      calls.map(({ Event, Filter, ...call }) => {
        const [prefix, suffix] = ['prefix', 'suffix'].map(
          (part) => Filter?.S3Key.Rules.find(({ Name }: Read) => Name === part)?.Value,
        );
        return eventOf(Event, call.Function ?? call.Queue ?? call.Topic, prefix, suffix);
      }),
    ),
    policy:
      policy &&
      policyOf(
        mapTexts(
          policy.PolicyDocument,
          (text) => text,
          (tag, text) => {
            const rest = text.replace(tag === 'GetAtt' ? /^\w+\.Arn$/ : /^\$\{\w+\.Arn\}/, '');
            // In `!Sub`, `${!name}` is the escape for a literal `${name}`. Any other `${` would be
            // filled in on deployment, so it throws; only then are the escapes undone.
            return `arn:aws:s3:::${bucketName}${requireDead(rest, /\$\{(?!!)/).replaceAll('${!', '${')}`;
          },
        ),
      ),
    replication: role && { role, rules: rules.map(partOf) },
  };
}

/**
 * The CDK's names also tell whether the key is a managed one; here both give the same algorithm,
 * and the key is compared as a setting of its own.
 */
const algorithms: Record<string, string> = {
  S3_MANAGED: 'AES256',
  KMS: 'aws:kms',
  KMS_MANAGED: 'aws:kms',
  DSSE: 'aws:kms:dsse',
  DSSE_MANAGED: 'aws:kms:dsse',
};

/** A stack of the CDK, which leaves replication out. */
export function saidByStack(
  { options, statements, notifications, overrides }: MadeBucket,
  bucketName: string,
): Said {
  // An overridden status wins, since `versioned` is a plain yes or no and cannot say `Suspended`.
  const stack = {
    ...options,
    versioning: overrides['VersioningConfiguration.Status'] ?? options.versioned,
    algorithm: algorithms[String(options.encryption).replace('BucketEncryption.', '')],
  };
  // The CDK writes 2012-10-17 where nothing overrides it, unlike `policyOf`, whose default is the
  // version that AWS assumes for a policy without one.
  const { 'PolicyDocument.Version': Version = '2012-10-17', 'PolicyDocument.Id': Id } = overrides;
  const Statement = mapTexts(statements, (text) => text.replace(/^BUCKET/, `arn:aws:s3:::${bucketName}`));
  return {
    settings: readTable('settings', 2, stack),
    events: inOrder(
      notifications.map(([event, destination, keys]: Read) => {
        // Without this, `eventOf` would make a filter with two empty values look like no filter.
        if (keys && !keys.prefix && !keys.suffix) throw new Error('The CDK refuses a filter for nothing.');
        return eventOf(event, String(Object.values(destination)[0]), keys?.prefix, keys?.suffix);
      }),
    ),
    policy: statements.length ? { Version, Id, Statement } : undefined,
  };
}

/** A Terraform configuration. */
export async function saidByTerraform(text: string, bucketName: string): Promise<Said> {
  const { resource } = await parse('bucket.tf', text);
  // `aws_s3_bucket_versioning` is kept as `versioning`, the name that the table uses;
  // `aws_s3_bucket` itself lacks the last underscore and stays. Of each type the first resource is
  // taken.
  const found: Read = Object.fromEntries(
    Object.entries(resource).map(([type, named]: Read) => [
      type.replace('aws_s3_bucket_', ''),
      Object.values(named as Read)[0],
    ]),
  );
  // The parser hands the policy over as the text of an expression, `${jsonencode({...})}`; what is
  // inside the call is kept to be parsed on its own.
  const policy = found.policy?.[0].policy.replace(/^\$\{jsonencode\((.*)\)\}$/s, '$1');
  // Has to go before `plain` runs, which would take the `${` of the expression for something live
  // and throw.
  delete found.policy;
  // The parser leaves the escapes of what would be live.
  const plain = (value: Read) =>
    mapTexts(value, (escaped) => {
      // A reference to the bucket is allowed at the start only; further on it counts as live.
      const literal = escaped.replace(/^\$\{aws_s3_bucket\.\w+\.(arn|id)\}/, '');
      // Escaped marks are blanked first, so whatever `${` or `%{` remains is live.
      requireDead(literal.replace(/\$\$\{|%%\{/g, ' '), /[$%]\{/);
      const arn = literal === escaped ? '' : `arn:aws:s3:::${bucketName}`;
      return arn + literal.replaceAll('$${', '${').replaceAll('%%{', '%{');
    });
  const settings = plain(found);
  const notification = settings.notification?.[0] ?? {};
  const calls = ['lambda_function', 'queue', 'topic'].flatMap((kind) => notification[kind] ?? []);
  const [replication] = settings.replication_configuration ?? [];
  // The policy is parsed as an attribute of a text made for it, which turns the HCL object into
  // plain data.
  return {
    settings: readTable('settings', 3, settings),
    events: inOrder(
      calls.flatMap(
        ({ events, lambda_function_arn, queue_arn, topic_arn, filter_prefix, filter_suffix }: Read) =>
          events.map((event: string) =>
            eventOf(event, lambda_function_arn ?? queue_arn ?? topic_arn, filter_prefix, filter_suffix),
          ),
      ),
    ),
    policy: policy && policyOf(plain((await parse('policy.tf', `policy = ${policy}`)).policy)),
    replication: replication && { role: replication.role, rules: replication.rule.map(partOf) },
  };
}

/** Maps every text in a value, keys among them, and what `readYaml` found to be live. */
function mapTexts(
  value: Read,
  map: (text: string) => string,
  refer?: (tag: string, text: string) => string,
): Read {
  if (typeof value === 'string') return map(value);
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map((each) => mapTexts(each, map, refer));
  // Checked before the entries are mapped, or a reference would pass as an ordinary record.
  if (refer && value.LIVE) return refer(value.LIVE[0], value.LIVE[1]);
  // Keys are mapped as well, since a condition's key can hold an odd text that needs its escapes
  // undone.
  return Object.fromEntries(
    Object.entries(value).map(([name, each]) => [map(name), mapTexts(each, map, refer)]),
  );
}

function requireDead(text: string, live: RegExp): string {
  if (live.test(text)) throw new Error(`Something is live in ${JSON.stringify(text)}.`);
  return text;
}

/**
 * Any tag with `!` becomes a `LIVE` record of its name and value, as the safe loader knows no such
 * tags. `default=repr` writes what JSON cannot hold, so an unquoted `2012-10-17`, which YAML reads
 * as a date, comes out as a different text and fails the comparison.
 */
const yamlReader = `
import json, sys, yaml
class Loader(yaml.SafeLoader): pass
Loader.add_multi_constructor('!', lambda loader, tag, node: {'LIVE': [tag, node.value]})
print(json.dumps([yaml.load(text, Loader) for text in json.load(sys.stdin)], default=repr))
`;

/** Reads templates with the parser that the tools of AWS have. */
export function readYaml(python: string, texts: readonly string[]): Read[] {
  // Allows 1 GiB of output, as Node's default of 1 MiB could be too little for many templates at
  // once.
  const options = { input: JSON.stringify(texts), encoding: 'utf8', maxBuffer: 2 ** 30 } as const;
  return JSON.parse(execFileSync(python, ['-c', yamlReader], options));
}
