/*
 * Fetches daily CloudWatch points for buckets and writes storage and download evidence into the
 * work items themselves; nothing is returned. Buckets are grouped by Region, since each Region has
 * its own client. Within a group, a bucket's place and the place of its storage type or filter
 * form the query id, and the same ids later find the answers. The fill steps therefore depend on
 * the lists keeping their order between asking and reading.
 */
import {
  type CloudWatchClient,
  GetMetricDataCommand,
  type GetMetricDataCommandOutput,
  type MetricDataQuery,
} from '@aws-sdk/client-cloudwatch';
import { MONEY_LEAKS_MAX_METRIC_PAGES } from '@corvane/bridge/money-leaks/scanLimits.ts';
import { ALL_STORAGE_TYPES } from '../../cost/index.ts';
import type { StorageEvidence } from '../rules/evidence.ts';
import { DAY_MS } from './days.ts';
import type { BucketWorkItem } from './workItem.ts';

/**
 * GetMetricData accepts no more than 500 queries in one request.
 */
const metricBatch = 500;

interface Point {
  value: number;
  time: number;
}

/** What CloudWatch has of each metric that was asked for, the newest first. Those of which it has told nothing are missing. */
type SeriesById = ReadonlyMap<string, Point[]>;

/** Reads what CloudWatch counts of buckets, Region by Region. */
export async function collectMetrics(
  items: readonly BucketWorkItem[],
  /** Through the scan's gate. */
  cloudWatchOf: (region: string) => Promise<CloudWatchClient>,
  nowMs: number,
): Promise<void> {
  // Places count from 0 in each Region, so the same ids come up again in the next one. Each group
  // needs a series map of its own, or buckets would receive each other's numbers.
  for (const [region, own] of Map.groupBy(items, (item) => item.region)) {
    const series = await readSeries(await cloudWatchOf(region), own.flatMap(queriesFor), nowMs);
    own.forEach((item, place) => {
      fillStorage(item, place, series);
      fillDownloads(item, place, series, nowMs);
    });
  }
}

/**
 * An id has to begin with a lower-case letter, hence the prefixes. For the fourth bucket in a
 * group, the first storage type is "s3_0" and its second filter is "d3_1".
 */
const sizeId = (bucket: number, type: number) => `s${bucket}_${type}`;
const downloadId = (bucket: number, filter: number) => `d${bucket}_${filter}`;

function queriesFor({ name, metricsFilterIds }: BucketWorkItem, place: number): MetricDataQuery[] {
  const query = (Id: string, MetricName: string, Stat: string, dimension: string, value: string) => ({
    Id,
    ReturnData: true,
    MetricStat: {
      Period: DAY_MS / 1000,
      Stat,
      Metric: {
        Namespace: 'AWS/S3',
        MetricName,
        Dimensions: [
          { Name: 'BucketName', Value: name },
          { Name: dimension, Value: value },
        ],
      },
    },
  });
  return [
    ...ALL_STORAGE_TYPES.map((type, at) =>
      query(sizeId(place, at), 'BucketSizeBytes', 'Average', 'StorageType', type),
    ),
    ...metricsFilterIds.map((filter, at) =>
      query(downloadId(place, at), 'BytesDownloaded', 'Sum', 'FilterId', filter),
    ),
  ];
}

async function readSeries(
  cloudWatch: CloudWatchClient,
  queries: readonly MetricDataQuery[],
  nowMs: number,
): Promise<SeriesById> {
  // Queries are sent in slices, and each slice is paged on its own. The page variable is declared
  // inside the slice loop so that no token carries over from one slice to the next.
  const series = new Map<string, Point[]>();
  for (let start = 0; start < queries.length; start += metricBatch) {
    let page: GetMetricDataCommandOutput | undefined;
    for (let pages = 0; pages < MONEY_LEAKS_MAX_METRIC_PAGES; pages++) {
      // Points are wanted up to 30 days before the newest one, which may itself lag behind now. If
      // the newest is 2 days old, the target lies 32 days back, still within the 35 asked for.
      const get = new GetMetricDataCommand({
        StartTime: new Date(nowMs - 35 * DAY_MS),
        EndTime: new Date(nowMs),
        ScanBy: 'TimestampDescending',
        MetricDataQueries: queries.slice(start, start + metricBatch),
        NextToken: page?.NextToken,
      });
      page = await cloudWatch.send(get);
      for (const { Id = '', Values = [], Timestamps = [] } of page.MetricDataResults ?? []) {
        // Values and timestamps are parallel lists. A value without a timestamp gets NaN as its
        // time and is dropped below, as sorting and distances would break on it.
        const points = Values.map((value, at) => ({ value, time: Timestamps[at]?.getTime() ?? Number.NaN }));
        const sound = points.filter(({ value, time }) => Number.isFinite(value) && Number.isFinite(time));
        // One metric's points can be spread over several pages, so they are appended. An id that
        // was answered without points still gets an empty list, which the readers tell apart from
        // an id that is missing.
        series.set(Id, [...(series.get(Id) ?? []), ...sound]);
      }
      if (!page.NextToken) break;
    }
  }
  for (const points of series.values()) points.sort((one, other) => other.time - one.time);
  return series;
}

function fillStorage({ input, status }: BucketWorkItem, place: number, series: SeriesById): void {
  const known = ALL_STORAGE_TYPES.flatMap((type, at) => {
    const points = series.get(sizeId(place, at));
    return points ? { type, points } : [];
  });
  // Only when no storage type was answered at all does this become an error. Types answered
  // without points are merely left out of bytesByType.
  if (!known.length) {
    input.storage = { error: 'No CloudWatch storage metrics returned' };
    return;
  }
  const counted = known.flatMap(({ type, points: [newest] }) => (newest ? { type, newest } : []));
  const standard = known.find(({ type }) => type === 'StandardStorage')?.points ?? [];
  // Each type reports its own newest value, and these may stem from different days. The latest
  // time is the newest among them.
  input.storage = {
    bytesByType: Object.fromEntries(counted.map(({ type, newest }) => [type, newest.value])),
    latestMetricMs: counted.length ? Math.max(...counted.map(({ newest }) => newest.time)) : undefined,
    ...monthBefore(standard),
  };
  status.dataSources.push('CloudWatch BucketSizeBytes');
}

/** The point that is nearest to 30 days before the newest one. */
function monthBefore([newest, ...earlier]: readonly Point[]): Pick<
  StorageEvidence,
  'standardBytes30dAgo' | 'daysBetween'
> {
  if (!newest || !earlier.length) return { standardBytes30dAgo: undefined, daysBetween: undefined };
  // With the newest point on day 40, the target is day 10. Points on days 11 and 9 are equally
  // near; the list runs from new to old, so `<=` lets day 9 win and daysBetween becomes 31.
  const distance = ({ time }: Point) => Math.abs(newest.time - 30 * DAY_MS - time);
  // Of two that are as near, the older one: its growth is told by more days.
  const nearest = earlier.reduce((found, point) => (distance(point) <= distance(found) ? point : found));
  // Points less than half a day apart would round to 0 days, so the result is held at 1 or more.
  return {
    standardBytes30dAgo: nearest.value,
    daysBetween: Math.max(1, Math.round((newest.time - nearest.time) / DAY_MS)),
  };
}

function fillDownloads(
  { input, status, metricsFilterIds: filterIds }: BucketWorkItem,
  place: number,
  series: SeriesById,
  nowMs: number,
): void {
  // The query reaches back 35 days, so older points are cut off before summing. A filter without
  // recent points adds no entry, not a 0, which keeps "not measured" apart from "nothing
  // downloaded".
  const sums = filterIds.flatMap((_, at) => {
    const points = series.get(downloadId(place, at));
    const recent = points?.filter(({ time }) => time >= nowMs - 30 * DAY_MS);
    return recent?.length ? recent.reduce((sum, { value }) => sum + value, 0) : [];
  });
  // Sums of 300 and 200 bytes give 300, not 500. With no sums at all the value stays undefined,
  // and the egress detector then makes no finding.
  input.requestMetrics = {
    configured: filterIds.length > 0,
    filterIds,
    // Filters may count the same downloads.
    bytesDownloaded30d: sums.length ? Math.max(...sums) : undefined,
  };
  if (filterIds.length) status.dataSources.push('CloudWatch request metrics (BytesDownloaded)');
}
