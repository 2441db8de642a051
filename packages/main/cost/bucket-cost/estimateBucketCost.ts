import { type CloudWatchClient, GetMetricStatisticsCommand } from '@aws-sdk/client-cloudwatch';
import type { BucketCost } from '@corvane/bridge/cost/bucketCost.ts';
import { classifyMetricFreshness, pickLatestMs } from '../metricFreshness.ts';
import { ALL_STORAGE_TYPES, getPricePerGB, type StorageType } from '../storagePrices.ts';

const day = 86_400;
const gigabyte = 1e9;

/** What a bucket's storage costs in a month, by the sizes that CloudWatch counts once a day in the bucket's Region. */
export async function estimateBucketCost(
  client: CloudWatchClient,
  bucketName: string,
  region: string,
): Promise<BucketCost> {
  const sizes = await Promise.all(ALL_STORAGE_TYPES.map((type) => readSize(client, bucketName, type)));
  const breakdown = sizes
    .filter(({ sizeBytes }) => sizeBytes > 0)
    .map(({ storageType, sizeBytes }) => {
      const pricePerGB = getPricePerGB(region, storageType);
      return { storageType, sizeBytes, pricePerGB, cost: (sizeBytes / gigabyte) * pricePerGB };
    })
    .sort((one, other) => other.cost - one.cost);
  return {
    cost: breakdown.reduce((sum, { cost }) => sum + cost, 0),
    sizeBytes: breakdown.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0),
    currency: 'USD',
    region,
    breakdown,
    estimatedAt: new Date().toISOString(),
    // Also a size of 0 tells that CloudWatch counts.
    ...classifyMetricFreshness(pickLatestMs(sizes)),
  };
}

/** The newest size that CloudWatch has; 0 without any. */
async function readSize(client: CloudWatchClient, bucketName: string, storageType: StorageType) {
  const now = Date.now();
  const { Datapoints = [] } = await client.send(
    new GetMetricStatisticsCommand({
      Namespace: 'AWS/S3',
      MetricName: 'BucketSizeBytes',
      Dimensions: [
        { Name: 'BucketName', Value: bucketName },
        { Name: 'StorageType', Value: storageType },
      ],
      // A day's figure comes a day or two late.
      StartTime: new Date(now - 4 * day * 1000),
      EndTime: new Date(now),
      Period: day,
      Statistics: ['Average', 'Maximum'],
    }),
  );
  const timeOf = ({ Timestamp }: (typeof Datapoints)[number]) => Timestamp?.getTime() ?? 0;
  const [newest] = Datapoints.sort((one, other) => timeOf(other) - timeOf(one));
  return {
    storageType,
    sizeBytes: newest?.Maximum || newest?.Average || 0,
    latestTs: newest?.Timestamp?.getTime(),
  };
}
