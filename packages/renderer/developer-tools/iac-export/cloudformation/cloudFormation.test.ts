/*
 * Parses the generated templates again and compares the outcome with the resources they should
 * describe. References are read as objects such as { '!Ref': id }, so a reference cannot be
 * mistaken for a text that looks like one. One test fills the settings with each of the odd texts
 * in turn, to show that quoting keeps them whole; the other takes a bucket with almost no
 * settings.
 */
import { expect, it } from 'vitest';
import { parse, type ScalarTag } from 'yaml';
import { configWith, oddTexts } from '../testConfig.ts';
import { generateCloudFormation, generateSam } from './generateCloudFormation.ts';

/**
 * From '10.films-b': without punctuation it is '10filmsb', the leading digit calls for 'bucket' in
 * front, and every bucket's id ends in 'Bucket'.
 */
const id = 'bucket10filmsbBucket';
/**
 * The parser does not know these tags by itself. Each becomes an object with the tag as its only
 * key and the tagged text as its value.
 */
const live = ['!Ref', '!GetAtt', '!Sub'].map(
  (tag): ScalarTag => ({ tag, resolve: (text) => ({ [tag]: text }) }),
);
/** As CloudFormation does, with the older rules for what is a date or a yes. */
const read = (template: string) => parse(template, { customTags: live, version: '1.1' });

it.each(oddTexts)('holds a whole set-up in which each text is %j', (text) => {
  const template = read(generateCloudFormation(configWith(text)));
  // Expected both on the bucket's own function entries and on the event of the SAM function, as
  // both come from keyFilter.
  const filter = { Filter: { S3Key: { Rules: [{ Name: 'prefix', Value: text }] } } };
  // The whole object is compared, so a property too many fails as well as one too few. The size
  // must come back as the text '1024', and the one function configuration with two events as two
  // entries.
  expect(template.Resources[id].Properties).toEqual({
    BucketName: '10.films-b',
    VersioningConfiguration: { Status: 'Enabled' },
    BucketEncryption: {
      ServerSideEncryptionConfiguration: [
        {
          ServerSideEncryptionByDefault: { SSEAlgorithm: 'aws:kms', KMSMasterKeyID: text },
          BucketKeyEnabled: true,
        },
      ],
    },
    WebsiteConfiguration: { IndexDocument: text, ErrorDocument: text },
    PublicAccessBlockConfiguration: {
      BlockPublicAcls: false,
      BlockPublicPolicy: false,
      IgnorePublicAcls: false,
      RestrictPublicBuckets: false,
    },
    CorsConfiguration: {
      CorsRules: [{ Id: text, AllowedMethods: ['GET'], AllowedOrigins: [text], ExposedHeaders: [text] }],
    },
    LifecycleConfiguration: {
      Rules: [
        {
          Id: text,
          Status: 'Enabled',
          Prefix: text,
          TagFilters: [{ Key: text, Value: text }],
          ObjectSizeGreaterThan: '1024',
          NoncurrentVersionExpiration: { NoncurrentDays: 365, NewerNoncurrentVersions: 5 },
          Transitions: [{ TransitionInDays: 30, StorageClass: 'STANDARD_IA' }],
        },
        { Status: 'Disabled', Prefix: 'old/', ExpirationDate: '2030-01-01T00:00:00.000Z' },
      ],
      TransitionDefaultMinimumObjectSize: 'varies_by_storage_class',
    },
    NotificationConfiguration: {
      LambdaConfigurations: ['s3:ObjectCreated:Put', 's3:ObjectCreated:Copy'].map((Event) => ({
        Event,
        Function: text,
        ...filter,
      })),
      QueueConfigurations: [{ Event: 's3:ObjectRemoved:*', Queue: text }],
      EventBridgeConfiguration: { EventBridgeEnabled: true },
    },
    ReplicationConfiguration: {
      Role: text,
      Rules: [
        {
          Id: text,
          Status: 'Enabled',
          Filter: { And: { Prefix: text, TagFilters: [{ Key: text, Value: text }] } },
          Destination: { Bucket: 'arn:aws:s3:::copies' },
          DeleteMarkerReplication: { Status: 'Disabled' },
        },
      ],
    },
  });
  const { Bucket, PolicyDocument } = template.Resources[`${id}Policy`].Properties;
  expect(Bucket).toEqual({ '!Ref': id });
  // The first two resources name the bucket itself and become live. The logs bucket only begins
  // with the same name and stays plain text. In a !Sub, '${!' stands for a literal '${', so a text
  // holding '${' must appear in that form. Version has to come back as a text although YAML 1.1
  // would read it unquoted as a date.
  expect(PolicyDocument).toEqual({
    Version: '2012-10-17',
    Statement: [
      {
        Sid: text,
        Effect: 'Deny',
        Principal: '*',
        NotAction: ['s3:GetObject'],
        Resource: [
          { '!GetAtt': `${id}.Arn` },
          { '!Sub': `\${${id}.Arn}/${text.replaceAll('${', '${!')}` },
          'arn:aws:s3:::10.films-b-logs/*',
        ],
        Condition: { StringLike: { 'aws:Referer': [text] } },
      },
    ],
  });

  const sam = read(generateSam(configWith(text))).Resources;
  // In SAM the function's event makes this connection, so the bucket must not make it as well.
  expect(sam[id].Properties.NotificationConfiguration).not.toHaveProperty('LambdaConfigurations');
  // Checks only a part, as the function also has a handler, a code path and a description. The
  // policy holds the bucket's name as plain text, while the event refers to the bucket, and both
  // events stay in one list here.
  expect(sam.bucket10filmsbProcessorFunction0.Properties).toMatchObject({
    Policies: [{ S3ReadPolicy: { BucketName: '10.films-b' } }],
    Events: {
      S3Event: {
        Properties: {
          Bucket: { '!Ref': id },
          Events: ['s3:ObjectCreated:Put', 's3:ObjectCreated:Copy'],
          ...filter,
        },
      },
    },
  });
});

it('writes nothing that a bucket does not have', () => {
  // A status of 'Disabled' has no counterpart in CloudFormation, so it must leave no trace in the
  // properties below.
  const config = {
    bucketName: 'my-bucket',
    region: 'us-east-1',
    versioning: { status: 'Disabled' as const },
  };
  // Comparing all resources also shows that no policy resource is written for a bucket without a
  // policy.
  expect(read(generateCloudFormation(config)).Resources).toEqual({
    mybucketBucket: {
      Type: 'AWS::S3::Bucket',
      DeletionPolicy: 'Retain',
      UpdateReplacePolicy: 'Retain',
      Properties: { BucketName: 'my-bucket' },
    },
  });
  // Object.keys keeps the order of the template, so this fixes the order of its parts too. Globals
  // is absent because the bucket calls no functions.
  expect(Object.keys(read(generateSam(config)))).toEqual([
    'AWSTemplateFormatVersion',
    'Transform',
    'Description',
    'Resources',
    'Outputs',
  ]);
});
