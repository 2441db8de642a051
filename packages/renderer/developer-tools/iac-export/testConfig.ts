/*
 * Supplies input for the tests of the generators: one fixed set-up into which a chosen text is
 * planted, and a list of texts that are awkward in the generated languages. An odd text given to
 * `configWith` lands in ids, tags, ARNs, filters and the policy at once, so a missing escape shows
 * in whichever place it happens. The random buckets draw from the same list.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { IacBucketConfig } from './bucketConfig.ts';

/** For tests: a bucket with something of each setting, in which every text that a user can choose is the same. */
export function configWith(text: string): IacBucketConfig {
  const filter = [{ name: 'prefix', value: text }];
  // Prefix, tag and size together need the `and` form of a filter. The second rule below has a
  // bare prefix instead, and a date whose `.000` the Terraform generator takes off.
  const rule: LifecycleRule = {
    id: text,
    status: 'Enabled',
    filter: { and: { prefix: text, tags: [{ key: text, value: text }], objectSizeGreaterThan: 1024 } },
    transitions: [{ days: 30, storageClass: 'STANDARD_IA' }],
    noncurrentVersionTransitions: [],
    noncurrentVersionExpiration: { noncurrentDays: 365, newerNoncurrentVersions: 5 },
  };
  // The bucket's name starts with a digit and has a dot, so it cannot serve as an identifier as it
  // is. The policy names the bucket, a key in it and `10.films-b-logs`, which merely begins the
  // same and must not become a reference to this bucket.
  return {
    bucketName: '10.films-b',
    region: 'eu-west-1',
    versioning: { status: 'Enabled' },
    encryption: { algorithm: 'aws:kms', kmsKeyId: text, bucketKeyEnabled: true },
    websiteConfig: { indexDocument: text, errorDocument: text },
    publicAccessBlock: {
      blockPublicAcls: false,
      blockPublicPolicy: false,
      ignorePublicAcls: false,
      restrictPublicBuckets: false,
    },
    corsRules: [{ ID: text, AllowedMethods: ['GET'], AllowedOrigins: [text], ExposeHeaders: [text] }],
    lifecycleRules: [
      rule,
      { status: 'Disabled', prefix: 'old/', expiration: { date: '2030-01-01T00:00:00.000Z' } },
    ],
    smallestObjects: 'varies_by_storage_class',
    policy: JSON.stringify({
      Version: '2012-10-17',
      Statement: [
        {
          Sid: text,
          Effect: 'Deny',
          Principal: '*',
          NotAction: ['s3:GetObject'],
          Resource: [
            'arn:aws:s3:::10.films-b',
            `arn:aws:s3:::10.films-b/${text}`,
            'arn:aws:s3:::10.films-b-logs/*',
          ],
          Condition: { StringLike: { 'aws:Referer': [text] } },
        },
      ],
    }),
    notifications: {
      lambdaConfigurations: [
        { lambdaFunctionArn: text, events: ['s3:ObjectCreated:Put', 's3:ObjectCreated:Copy'], filter },
      ],
      queueConfigurations: [{ queueArn: text, events: ['s3:ObjectRemoved:*'] }],
      topicConfigurations: [],
      eventBridgeConfiguration: { enabled: true },
    },
    replication: {
      role: text,
      rules: [
        {
          raw: {
            ID: text,
            Status: 'Enabled',
            Filter: { And: { Prefix: text, Tags: [{ Key: text, Value: text }] } },
            Destination: { Bucket: 'arn:aws:s3:::copies' },
            DeleteMarkerReplication: { Status: 'Disabled' },
          },
        },
      ],
    },
  };
}

/** Texts that end a literal, or become live in one, where they are not escaped. */
export const oddTexts = [
  '${aws:username}',
  '%{if true}',
  '$${a}%%{b}',
  `it's "quoted" \`here\``,
  'back\\slash\\',
  'line\nbreak',
  '{braces}',
  'yes',
  '2012-10-17',
  '10.10',
  '# no comment',
];
