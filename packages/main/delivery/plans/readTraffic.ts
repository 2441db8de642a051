/*
 * Reads from CloudWatch how many requests and bytes a distribution has served on each day. Both
 * metrics go into one query but come back as separate series, perhaps over several pages, so they
 * are merged into one record for each day. The records are returned by date, with the window they
 * were asked for.
 */
import {
  type CloudWatchClient,
  type MetricDataQuery,
  paginateGetMetricData,
} from '@aws-sdk/client-cloudwatch';
import type { PlanAnalysis } from '@corvane/bridge/delivery/plans.ts';

const dayMs = 86_400_000;
export const windowDays = 30;

/** What visitors have fetched on each of the last 30 whole days in UTC. Days without traffic are missing. */
export async function readTraffic(
  client: CloudWatchClient,
  distributionId: string,
): Promise<Pick<PlanAnalysis, 'window' | 'daily'>> {
  // Rounding down to midnight leaves out the day that is still running: at 15:00 UTC on 31 January
  // the window runs from 1 January to the start of 31 January.
  const EndTime = new Date(Math.floor(Date.now() / dayMs) * dayMs);
  const StartTime = new Date(EndTime.getTime() - windowDays * dayMs);
  const queryFor = (Id: string, MetricName: string): MetricDataQuery => ({
    Id,
    MetricStat: {
      Period: dayMs / 1000,
      Stat: 'Sum',
      Metric: {
        Namespace: 'AWS/CloudFront',
        MetricName,
        Dimensions: [
          { Name: 'DistributionId', Value: distributionId },
          { Name: 'Region', Value: 'Global' },
        ],
      },
    },
  });
  // The IDs must equal the field names of a day's record, as the loop below adds each value to
  // `found[Id]`.
  const MetricDataQueries = [queryFor('requests', 'Requests'), queryFor('bytes', 'BytesDownloaded')];

  const days = new Map<string, PlanAnalysis['daily'][number]>();
  const results = paginateGetMetricData(
    { client, stopOnSameToken: true },
    { StartTime, EndTime, MetricDataQueries },
  );
  for await (const { MetricDataResults = [] } of results)
    for (const { Id, Timestamps = [], Values = [] } of MetricDataResults)
      for (const [index, time] of Timestamps.entries()) {
        const day = time.toISOString().slice(0, 10);
        const found = days.get(day) ?? { day, requests: 0, bytes: 0 };
        found[Id as 'requests' | 'bytes'] += Values[index] ?? 0;
        days.set(day, found);
      }
  return {
    window: { start: StartTime.toISOString(), end: EndTime.toISOString() },
    daily: [...days.values()].sort((one, other) => one.day.localeCompare(other.day)),
  };
}
