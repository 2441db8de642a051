/*
 * Gives a bucket a rich set of S3 settings, and reads such settings back as the raw text of the
 * replies. furnishBucket first makes the bucket and two helpers for copies and logs, since later
 * settings point to them, then prepares the commands and sends them one after another.
 * readSettings changes nothing: it asks for each setting through a signed link, all at the same
 * time, and answers a record from the setting's name to its text. The two share no state but the
 * bucket itself, so readSettings also works on a bucket that was set up in another way.
 */
import {
  CreateBucketCommand,
  GetBucketAclCommand,
  GetBucketCorsCommand,
  GetBucketEncryptionCommand,
  GetBucketLifecycleConfigurationCommand,
  GetBucketLoggingCommand,
  GetBucketNotificationConfigurationCommand,
  GetBucketOwnershipControlsCommand,
  GetBucketPolicyCommand,
  GetBucketReplicationCommand,
  GetBucketTaggingCommand,
  GetObjectLockConfigurationCommand,
  GetPublicAccessBlockCommand,
  ListBucketIntelligentTieringConfigurationsCommand,
  ListBucketInventoryConfigurationsCommand,
  PutBucketCorsCommand,
  PutBucketEncryptionCommand,
  PutBucketIntelligentTieringConfigurationCommand,
  PutBucketInventoryConfigurationCommand,
  PutBucketLifecycleConfigurationCommand,
  PutBucketLoggingCommand,
  PutBucketNotificationConfigurationCommand,
  PutBucketOwnershipControlsCommand,
  PutBucketPolicyCommand,
  PutBucketReplicationCommand,
  PutBucketTaggingCommand,
  PutObjectLockConfigurationCommand,
  PutPublicAccessBlockCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
import { makeFunction } from './makeFunction.ts';

/**
 * The queue, the role, the encryption key and the condition on the log bucket all name this
 * account, so they agree with one another.
 */
const account = '123456789012';
/**
 * Used for the bucket's own encryption, for the replicas and for the inventory reports. It is only
 * named here; nothing in this module creates it.
 */
const key = `arn:aws:kms:us-east-1:${account}:key/1234abcd-12ab-34cd-56ef-1234567890ab`;
/**
 * The service principal under which S3 delivers access logs. The policy of the log bucket below
 * has to name exactly this one.
 */
export const logWriter = 'logging.s3.amazonaws.com';

/** Makes a bucket as a careful administrator's template leaves it: with everything that S3 offers in each setting. */
export async function furnishBucket(s3: S3Client, Bucket: string): Promise<void> {
  // For "films" these are "films-copies" and "films-logs". S3 allows 63 characters in a name, so
  // Bucket can have at most 56 before the longer suffix no longer fits.
  const [copies, logs] = [`${Bucket}-copies`, `${Bucket}-logs`];
  // Object lock also turns on versioning, and no command here does so separately. Replication and
  // the lifecycle rules for noncurrent versions depend on it, so without this flag the settings
  // below would no longer fit the bucket.
  await s3.send(new CreateBucketCommand({ Bucket, ObjectLockEnabledForBucket: true }));
  // The target of a replication needs versioning as well, and object lock when the source has it.
  await s3.send(new CreateBucketCommand({ Bucket: copies, ObjectLockEnabledForBucket: true }));
  // Takes both the access logs and the inventory reports, and needs no versions for that.
  await s3.send(new CreateBucketCommand({ Bucket: logs }));
  // Lets the logging service write by policy rather than by an access list, and only on behalf of
  // the account above. It belongs to the log bucket, so the policy that Bucket itself gets later
  // doesn't replace it.
  await s3.send(
    new PutBucketPolicyCommand({
      Bucket: logs,
      Policy: JSON.stringify({
        Version: '2012-10-17',
        Id: 'logs',
        Statement: [
          {
            Sid: 'LogsOfAll',
            Effect: 'Allow',
            Principal: { Service: logWriter },
            Action: 's3:PutObject',
            Resource: `arn:aws:s3:::${logs}/*`,
            Condition: { StringEquals: { 'aws:SourceAccount': account } },
          },
        ],
      }),
    }),
  );
  // The commands are only built here and go out in the loop below. makeFunction is the exception:
  // it is awaited while the array is built, so its ARN is there before the first setting is sent.
  // The queue is merely named, which is why the notifications skip the validation of destinations.
  // In the lifecycle rule "archive" an object must match the prefix, both tags and the sizes: one
  // of 1025 bytes qualifies, one of 1024 does not. It moves to STANDARD_IA after 30 days and to
  // DEEP_ARCHIVE after 90.
  const settings = [
    new PutBucketEncryptionCommand({
      Bucket,
      ServerSideEncryptionConfiguration: {
        Rules: [
          {
            ApplyServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms', KMSMasterKeyID: key },
            BucketKeyEnabled: true,
            BlockedEncryptionTypes: { EncryptionType: ['SSE-C'] },
          },
        ],
      },
    }),
    new PutBucketLifecycleConfigurationCommand({
      Bucket,
      TransitionDefaultMinimumObjectSize: 'varies_by_storage_class',
      LifecycleConfiguration: {
        Rules: [
          {
            ID: 'archive',
            Status: 'Enabled',
            Filter: {
              And: {
                Prefix: 'films/',
                Tags: [
                  { Key: 'kind', Value: 'raw' },
                  { Key: 'done', Value: '' },
                ],
                ObjectSizeGreaterThan: 1024,
                ObjectSizeLessThan: 5_000_000_000,
              },
            },
            Transitions: [
              { Days: 30, StorageClass: 'STANDARD_IA' },
              { Days: 90, StorageClass: 'DEEP_ARCHIVE' },
            ],
            NoncurrentVersionTransitions: [
              { NoncurrentDays: 30, NewerNoncurrentVersions: 3, StorageClass: 'GLACIER' },
            ],
            NoncurrentVersionExpiration: { NoncurrentDays: 365, NewerNoncurrentVersions: 5 },
          },
          {
            ID: 'old',
            Status: 'Disabled',
            Prefix: 'old/',
            Expiration: { Date: new Date('2030-01-01T00:00:00Z') },
          },
          {
            ID: 'halves',
            Status: 'Enabled',
            Filter: { Prefix: '' },
            Expiration: { ExpiredObjectDeleteMarker: true },
            AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 },
          },
        ],
      },
    }),
    new PutBucketNotificationConfigurationCommand({
      Bucket,
      SkipDestinationValidation: true,
      NotificationConfiguration: {
        LambdaFunctionConfigurations: [
          {
            Id: 'thumbnails',
            LambdaFunctionArn: await makeFunction(s3, { FunctionName: 'thumbnails', bucket: Bucket }),
            Events: ['s3:ObjectCreated:*'],
            Filter: {
              Key: {
                FilterRules: [
                  { Name: 'prefix', Value: 'films/' },
                  { Name: 'suffix', Value: '.mov' },
                ],
              },
            },
          },
        ],
        QueueConfigurations: [
          { Id: 'gone', QueueArn: `arn:aws:sqs:us-east-1:${account}:gone`, Events: ['s3:ObjectRemoved:*'] },
        ],
        EventBridgeConfiguration: {},
      },
    }),
    new PutBucketReplicationCommand({
      Bucket,
      ReplicationConfiguration: {
        Role: `arn:aws:iam::${account}:role/copies`,
        Rules: [
          {
            ID: 'films',
            Status: 'Enabled',
            Priority: 1,
            Filter: { And: { Prefix: 'films/', Tags: [{ Key: 'kind', Value: 'raw' }] } },
            SourceSelectionCriteria: {
              SseKmsEncryptedObjects: { Status: 'Enabled' },
              ReplicaModifications: { Status: 'Enabled' },
            },
            Destination: {
              Bucket: `arn:aws:s3:::${copies}`,
              StorageClass: 'GLACIER_IR',
              EncryptionConfiguration: { ReplicaKmsKeyID: key },
              ReplicationTime: { Status: 'Enabled', Time: { Minutes: 15 } },
              Metrics: { Status: 'Enabled', EventThreshold: { Minutes: 15 } },
            },
            DeleteMarkerReplication: { Status: 'Disabled' },
          },
        ],
      },
    }),
    new PutBucketLoggingCommand({
      Bucket,
      BucketLoggingStatus: {
        LoggingEnabled: {
          TargetBucket: logs,
          TargetPrefix: 'films/',
          TargetObjectKeyFormat: { PartitionedPrefix: { PartitionDateSource: 'EventTime' } },
        },
      },
    }),
    new PutBucketInventoryConfigurationCommand({
      Bucket,
      Id: 'weekly',
      InventoryConfiguration: {
        Id: 'weekly',
        IsEnabled: true,
        IncludedObjectVersions: 'All',
        Schedule: { Frequency: 'Weekly' },
        OptionalFields: ['Size', 'StorageClass'],
        Destination: {
          S3BucketDestination: {
            Bucket: `arn:aws:s3:::${logs}`,
            Format: 'Parquet',
            Encryption: { SSEKMS: { KeyId: key } },
          },
        },
      },
    }),
    new PutBucketIntelligentTieringConfigurationCommand({
      Bucket,
      Id: 'rare',
      IntelligentTieringConfiguration: {
        Id: 'rare',
        Status: 'Enabled',
        Filter: { And: { Prefix: 'films/', Tags: [{ Key: 'kind', Value: 'raw' }] } },
        Tierings: [{ AccessTier: 'ARCHIVE_ACCESS', Days: 90 }],
      },
    }),
    new PutObjectLockConfigurationCommand({
      Bucket,
      ObjectLockConfiguration: {
        ObjectLockEnabled: 'Enabled',
        Rule: { DefaultRetention: { Mode: 'GOVERNANCE', Days: 1 } },
      },
    }),
    new PutBucketOwnershipControlsCommand({
      Bucket,
      OwnershipControls: { Rules: [{ ObjectOwnership: 'BucketOwnerEnforced' }] },
    }),
    new PutPublicAccessBlockCommand({
      Bucket,
      PublicAccessBlockConfiguration: {
        BlockPublicAcls: true,
        IgnorePublicAcls: true,
        BlockPublicPolicy: true,
        RestrictPublicBuckets: true,
      },
    }),
    new PutBucketPolicyCommand({
      Bucket,
      Policy: JSON.stringify({
        Version: '2012-10-17',
        Statement: [
          {
            Sid: 'OnlyOverTls',
            Effect: 'Deny',
            Principal: '*',
            Action: 's3:*',
            Resource: [`arn:aws:s3:::${Bucket}`, `arn:aws:s3:::${Bucket}/*`],
            Condition: { Bool: { 'aws:SecureTransport': 'false' } },
          },
        ],
      }),
    }),
    new PutBucketCorsCommand({
      Bucket,
      CORSConfiguration: {
        CORSRules: [
          {
            ID: 'player',
            AllowedMethods: ['GET'],
            AllowedOrigins: ['https://films.example.com'],
            AllowedHeaders: ['range'],
            ExposeHeaders: ['etag'],
            MaxAgeSeconds: 600,
          },
        ],
      },
    }),
    new PutBucketTaggingCommand({ Bucket, Tagging: { TagSet: [{ Key: 'team', Value: 'films' }] } }),
  ];
  // One at a time, because S3 can turn down changes to the same bucket that overlap. The first
  // failure throws and leaves the remaining settings unsent. The cast only gives the compiler a
  // single type for the mixed commands; what is sent stays the same.
  for (const setting of settings) await s3.send(setting as PutBucketTaggingCommand);
}

/** By the word that asks for each in a request. */
const reads = {
  acl: GetBucketAclCommand,
  cors: GetBucketCorsCommand,
  encryption: GetBucketEncryptionCommand,
  'intelligent-tiering': ListBucketIntelligentTieringConfigurationsCommand,
  inventory: ListBucketInventoryConfigurationsCommand,
  lifecycle: GetBucketLifecycleConfigurationCommand,
  logging: GetBucketLoggingCommand,
  notification: GetBucketNotificationConfigurationCommand,
  'object-lock': GetObjectLockConfigurationCommand,
  ownershipControls: GetBucketOwnershipControlsCommand,
  policy: GetBucketPolicyCommand,
  publicAccessBlock: GetPublicAccessBlockCommand,
  replication: GetBucketReplicationCommand,
  tagging: GetBucketTaggingCommand,
};

/** What S3 itself says of each setting, in its own XML, and from which size on objects are moved. */
export async function readSettings(s3: S3Client, Bucket: string): Promise<Record<string, string>> {
  // The requests start together, which is fine for reads that don't depend on one another.
  const texts = Object.entries(reads).map(async ([name, Command]) => {
    // A signed link lets plain fetch have the XML as it was sent, where the client would parse it
    // into objects. The status is not looked at, so a setting that the bucket lacks shows up as
    // the XML of the error and doesn't throw.
    const reply = await fetch(await getSignedUrl(s3, new Command({ Bucket }) as GetBucketAclCommand));
    // S3 tells this part of the lifecycle in a header and not in the XML, so a comparison of the
    // bodies alone would miss a change to it.
    const smallest = reply.headers.get('x-amz-transition-default-minimum-object-size') ?? '';
    // With the bucket from above, the text for "lifecycle" starts with "varies_by_storage_class",
    // directly followed by the XML. A reply without the header gives its XML alone.
    return [name, smallest + (await reply.text())];
  });
  // The names keep the order of reads, whichever reply comes first. If one request fails to get
  // through, the whole call rejects.
  return Object.fromEntries(await Promise.all(texts));
}
