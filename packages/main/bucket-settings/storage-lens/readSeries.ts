import {
  type CloudWatchClient,
  GetMetricStatisticsCommand,
  type Metric,
  paginateListMetrics,
} from '@aws-sdk/client-cloudwatch';
import type { StorageLensPoint } from '@corvane/bridge/bucket-settings/storageLens.ts';
import { inLanes } from '../../async/inLanes.ts';

const day = 86_400_000;
const Namespace = 'AWS/S3/Storage-Lens';

interface Series {
  configId: string;
  metricName: string;
  days: number;
}

/** What one metric of CloudWatch tells of one day. */
interface Figure {
  day: number;
  bucket: string | undefined;
  value: number | undefined;
  unit: string | undefined;
}

/**
 * The figures of a dashboard, by day. CloudWatch has them apart for each Region and storage class, and once more for each
 * bucket.
 */
export async function readSeries(
  client: CloudWatchClient,
  { configId, metricName, days }: Series,
): Promise<StorageLensPoint[]> {
  const find = (name: string, recordType: 'ACCOUNT' | 'BUCKET') =>
    findMetrics(client, name, { configuration_id: configId, record_type: recordType });
  const metrics = await find(metricName, 'ACCOUNT');
  if (metrics.length || metricName !== 'BucketCount') return sumUp(await readFigures(client, metrics, days));
  // AWS counts the buckets in its own console only.
  return countBuckets(await readFigures(client, await find('StorageBytes', 'BUCKET'), days));
}

/** Those that have had a figure in the last two weeks: CloudWatch names no others. */
async function findMetrics(
  client: CloudWatchClient,
  MetricName: string,
  dimensions: Record<string, string>,
): Promise<Metric[]> {
  const Dimensions = Object.entries(dimensions).map(([Name, Value]) => ({ Name, Value }));
  const pages = paginateListMetrics({ client, stopOnSameToken: true }, { Namespace, MetricName, Dimensions });
  const metrics: Metric[] = [];
  for await (const { Metrics = [] } of pages) metrics.push(...Metrics);
  return metrics;
}

async function readFigures(client: CloudWatchClient, metrics: Metric[], days: number): Promise<Figure[]> {
  const now = Date.now();
  const period = {
    // CloudWatch cuts the days where the period begins.
    StartTime: new Date(Math.floor(now / day - days) * day),
    EndTime: new Date(now),
    Period: day / 1000,
  };
  const figures: Figure[] = [];
  await inLanes(16, metrics, async ({ MetricName, Dimensions }) => {
    const Statistics = ['Average' as const];
    const { Datapoints = [] } = await client.send(
      new GetMetricStatisticsCommand({ Namespace, MetricName, Dimensions, ...period, Statistics }),
    );
    const bucket = Dimensions?.find(({ Name }) => Name === 'bucket_name')?.Value;
    for (const { Timestamp, Average: value, Unit: unit } of Datapoints)
      if (Timestamp) figures.push({ day: Math.floor(Timestamp.getTime() / day), bucket, value, unit });
  });
  return figures;
}

function sumUp(figures: Figure[]): StorageLensPoint[] {
  return byDay(figures, (ofDay) => {
    const values = ofDay.flatMap(({ value }) => value ?? []);
    return values.length ? values.reduce((sum, value) => sum + value) : null;
  });
}

function countBuckets(figures: Figure[]): StorageLensPoint[] {
  const points = byDay(figures, (ofDay) => new Set(ofDay.map(({ bucket }) => bucket)).size);
  return points.map((point) => ({ ...point, unit: 'Count' }));
}

/** The oldest first. */
function byDay(figures: Figure[], toValue: (ofDay: Figure[]) => number | null): StorageLensPoint[] {
  return [...Map.groupBy(figures, (figure) => figure.day)]
    .sort(([one], [other]) => one - other)
    .map(([number, ofDay]) => ({
      timestamp: new Date(number * day).toISOString(),
      value: toValue(ofDay),
      unit: ofDay[0]?.unit ?? null,
    }));
}
