/*
 * Fills a local AWS with buckets that each cost more than they need to, and states what that comes
 * to in `plantedUsd`. `plantLeaks` makes the buckets, settings, metrics and invalidations with
 * ordinary calls, while `hugeAnswers` stands in for listings whose sizes could not be stored. The
 * figures for "inbox" and "films" hold only where the local AWS also uses those answers. Sizes and
 * prices are written out separately, so a size changed in an answer or a metric has to be changed
 * in `plantedUsd` too.
 */
import {
  CloudFrontClient,
  CreateDistributionCommand,
  CreateInvalidationCommand,
} from '@aws-sdk/client-cloudfront';
import { CloudWatchClient, PutMetricDataCommand } from '@aws-sdk/client-cloudwatch';
import {
  CreateBucketCommand,
  DeletePublicAccessBlockCommand,
  PutBucketInventoryConfigurationCommand,
  PutBucketLifecycleConfigurationCommand,
  PutBucketLoggingCommand,
  PutBucketMetricsConfigurationCommand,
  PutBucketPolicyCommand,
  PutBucketVersioningCommand,
} from '@aws-sdk/client-s3';
import type { Answer, LocalAws } from '../aws/index.ts';
import { deliverInventory } from '../aws/inventory.ts';
import { leaveUpload } from './leaveUpload.ts';

const GIB = 1024 ** 3;
const DAY_MS = 86_400_000;
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS);

/** What the leaks of these buckets cost in a month, in dollars. They are full only by what AWS tells of them. */
export const plantedUsd = {
  inbox: 1740 * 0.023,
  films: 800 * 0.023,
  // The names of 150 delete markers.
  trash: 0.000_001,
  photos: 5000 * (0.023 - 0.0125) - 0.0025,
  // It grows by 10 GiB a day: with an end after 90 days it would hold 900 in place of 2,000.
  traffic: 1100 * 0.023,
  website: 900 * 0.09,
};

/** In this month. */
const invalidatedPaths = 3000;

/**
 * `IsTruncated` is false, so a client takes the one answer as the whole listing and asks for no
 * further page.
 */
const versionsXml = (entries: string) =>
  new Response(`<ListVersionsResult><IsTruncated>false</IsTruncated>${entries}</ListVersionsResult>`);

/** Lets the local AWS tell of more than a test can store. */
export const hugeAnswers: Answer[] = [
  {
    match: { operation: 'ListParts', bucket: 'inbox' },
    // The match is on the bucket alone, so each of the three uploads planted there seems to have
    // this one part: 3 × 580 GiB gives the 1,740 in `plantedUsd.inbox`.
    reply: () =>
      new Response(
        `<ListPartsResult><IsTruncated>false</IsTruncated><Part><PartNumber>1</PartNumber><Size>${580 * GIB}</Size></Part></ListPartsResult>`,
      ),
  },
  {
    match: { operation: 'ListObjectVersions', bucket: 'films' },
    // Only version 1 is the latest. The 800 GiB in `plantedUsd.films` are the two older ones, 500
    // + 300, without the 1 GiB still current. The dates are worked out at each request, so the
    // ages stay right however long the program runs.
    reply: () => {
      const version = (id: number, days: number, size: number) =>
        `<Version><Key>summer.mov</Key><VersionId>${id}</VersionId><IsLatest>${id === 1}</IsLatest><LastModified>${daysAgo(days).toISOString()}</LastModified><Size>${size}</Size><StorageClass>STANDARD</StorageClass></Version>`;
      return versionsXml(version(1, 50, GIB) + version(2, 60, 500 * GIB) + version(3, 70, 300 * GIB));
    },
  },
  {
    match: { operation: 'ListObjectVersions', bucket: 'trash' },
    // Each marker has a key of its own and no version beneath it, so it hides nothing and only its
    // name takes up space.
    reply: () =>
      versionsXml(
        Array.from(
          { length: 150 },
          (_, id) =>
            `<DeleteMarker><Key>file-${id}</Key><VersionId>${id}</VersionId><IsLatest>true</IsLatest><LastModified>${daysAgo(5).toISOString()}</LastModified></DeleteMarker>`,
        ).join(''),
      ),
  },
];

/** Gives an account one leak of each kind. "photos" has an inventory whose report still is to be read in. */
export async function plantLeaks(aws: LocalAws): Promise<void> {
  // All buckets come first, as later steps point from one to another: the inventory of "photos"
  // goes to "reports" and its access logs go to "traffic".
  const s3 = aws.client();
  for (const Bucket of ['films', 'inbox', 'photos', 'reports', 'traffic', 'trash', 'website'])
    await s3.send(new CreateBucketCommand({ Bucket }));

  for (const Key of ['wedding.mov', 'concert.mov', 'match.mov'])
    await leaveUpload(s3, { Bucket: 'inbox', Key, daysAgo: 40, parts: ['x'] });
  // Neither rule ends unfinished uploads, so the leak remains although the bucket has a lifecycle.
  // A put replaces the whole configuration: whoever adds a rule has to send these two along or
  // they are lost.
  await s3.send(
    new PutBucketLifecycleConfigurationCommand({
      Bucket: 'inbox',
      TransitionDefaultMinimumObjectSize: 'varies_by_storage_class',
      LifecycleConfiguration: {
        Rules: [
          { ID: 'drafts', Status: 'Enabled', Filter: { Prefix: 'drafts/' }, Expiration: { Days: 30 } },
          {
            ID: 'masters',
            Status: 'Enabled',
            Filter: { Tag: { Key: 'kind', Value: 'master' } },
            Transitions: [{ Days: 60, StorageClass: 'GLACIER_IR' }],
          },
        ],
      },
    }),
  );

  for (const Bucket of ['films', 'trash'])
    await s3.send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration: { Status: 'Enabled' } }));

  // The id has to be the same in the request, in the configuration and in the delivery below.
  await s3.send(
    new PutBucketInventoryConfigurationCommand({
      Bucket: 'photos',
      Id: 'everything',
      InventoryConfiguration: {
        Id: 'everything',
        IsEnabled: true,
        IncludedObjectVersions: 'Current',
        Schedule: { Frequency: 'Daily' },
        Destination: { S3BucketDestination: { Bucket: 'arn:aws:s3:::reports', Format: 'CSV' } },
        OptionalFields: ['Size', 'LastModifiedDate', 'StorageClass'],
      },
    }),
  );
  // 1,000 objects of 5 GiB make the 5,000 in `plantedUsd.photos`. They exist only as lines of the
  // report; no such object is stored.
  const photo = { size: 5 * GIB, storageClass: 'STANDARD', lastModified: daysAgo(400) };
  const entries = Array.from({ length: 1000 }, (_, id) => ({ ...photo, key: `2025/${id}.tif` }));
  await deliverInventory(s3, 'photos', 'everything', { entries });

  // S3's log service can write into the target bucket only if that bucket's policy lets it.
  await s3.send(
    new PutBucketPolicyCommand({
      Bucket: 'traffic',
      Policy: JSON.stringify({
        Version: '2012-10-17',
        Statement: [
          {
            Effect: 'Allow',
            Principal: { Service: 'logging.s3.amazonaws.com' },
            Action: 's3:PutObject',
            Resource: 'arn:aws:s3:::traffic/*',
          },
        ],
      }),
    }),
  );
  await s3.send(
    new PutBucketLoggingCommand({
      Bucket: 'photos',
      BucketLoggingStatus: { LoggingEnabled: { TargetBucket: 'traffic', TargetPrefix: 'photos/' } },
    }),
  );

  // S3 blocks public access to new buckets by default and refuses a public policy while the block
  // stands, so it has to go before the policy is put.
  await s3.send(new DeletePublicAccessBlockCommand({ Bucket: 'website' }));
  const everybody = { Effect: 'Allow', Principal: '*', Action: 's3:GetObject' };
  const Policy = JSON.stringify({
    Version: '2012-10-17',
    Statement: [{ ...everybody, Resource: 'arn:aws:s3:::website/*' }],
  });
  await s3.send(new PutBucketPolicyCommand({ Bucket: 'website', Policy }));
  // The id `all` returns as the `FilterId` of the download metric in `publishMetrics`; the two
  // have to agree for the numbers to be found.
  await s3.send(
    new PutBucketMetricsConfigurationCommand({
      Bucket: 'website',
      Id: 'all',
      MetricsConfiguration: { Id: 'all' },
    }),
  );
  await publishMetrics(aws);
  await invalidate(aws);
}

/**
 * Metric values are bytes. "traffic" grows from 1,700 to 2,000 GiB between 31 days ago and
 * yesterday: 300 in 30 days, so 10 a day. 90 days of that are 900, which leaves the 1,100 of
 * `plantedUsd.traffic`. The two downloads from "website", 400 + 500, make its 900.
 */
async function publishMetrics({ endpoint, region, credentials }: LocalAws): Promise<void> {
  const client = new CloudWatchClient({ endpoint, region, credentials });
  const metric = (MetricName: string, bucket: string, kind: string, value: string) => ({
    MetricName,
    Dimensions: [
      { Name: 'BucketName', Value: bucket },
      { Name: kind, Value: value },
    ],
  });
  const size = metric('BucketSizeBytes', 'traffic', 'StorageType', 'StandardStorage');
  const downloads = metric('BytesDownloaded', 'website', 'FilterId', 'all');
  await client.send(
    new PutMetricDataCommand({
      Namespace: 'AWS/S3',
      MetricData: [
        { ...size, Timestamp: daysAgo(1), Value: 2000 * GIB },
        { ...size, Timestamp: daysAgo(31), Value: 1700 * GIB },
        { ...downloads, Timestamp: daysAgo(2), Value: 400 * GIB },
        { ...downloads, Timestamp: daysAgo(9), Value: 500 * GIB },
      ],
    }),
  );
}

async function invalidate({ endpoint, region, credentials }: LocalAws): Promise<void> {
  const client = new CloudFrontClient({ endpoint, region, credentials });
  const { Distribution } = await client.send(
    new CreateDistributionCommand({
      DistributionConfig: {
        CallerReference: 'website',
        Comment: '',
        Enabled: true,
        Origins: {
          Quantity: 1,
          Items: [{ Id: 'site', DomainName: 'shop.example.com' }],
        },
        DefaultCacheBehavior: {
          TargetOriginId: 'site',
          ViewerProtocolPolicy: 'redirect-to-https',
          ForwardedValues: { QueryString: false, Cookies: { Forward: 'none' } },
          MinTTL: 0,
        },
      },
    }),
  );
  // Both invalidations name the same 1,500 paths, which together gives 3,000. Their caller
  // references have to differ, as CloudFront takes a repeated one for the same request and begins
  // no second invalidation.
  const Items = Array.from({ length: invalidatedPaths / 2 }, (_, page) => `/products/${page}.html`);
  for (const CallerReference of ['monday', 'friday'])
    await client.send(
      new CreateInvalidationCommand({
        DistributionId: Distribution!.Id,
        InvalidationBatch: { CallerReference, Paths: { Quantity: Items.length, Items } },
      }),
    );
}
