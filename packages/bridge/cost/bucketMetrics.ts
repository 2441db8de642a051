import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** What a bucket's objects of one storage class amount to. */
export interface StorageClassTotals {
  storageClass: string;
  objectCount: number;
  /** In bytes. */
  totalSize: number;
}

export interface StorageAnalysis {
  totalObjects: number;
  /** In bytes. */
  totalSize: number;
  /** There are more objects than were counted. */
  truncated: boolean;
  /** How many are counted at most. */
  scanLimit: number;
  /** ISO text in UTC. */
  analyzedAt: string;
  storageClasses: StorageClassTotals[];
}

const metricStatistics = ['Sum', 'Average', 'Maximum', 'Minimum', 'SampleCount'] as const;
export type MetricStatistic = (typeof metricStatistics)[number];

/** What CloudWatch counts of the requests to a bucket, with the statistics that make sense of it; the first is the usual one. */
export const requestMetrics = {
  AllRequests: ['Sum'],
  GetRequests: ['Sum'],
  PutRequests: ['Sum'],
  DeleteRequests: ['Sum'],
  HeadRequests: ['Sum'],
  PostRequests: ['Sum'],
  ListRequests: ['Sum'],
  BytesDownloaded: metricStatistics,
  BytesUploaded: metricStatistics,
  '4xxErrors': metricStatistics,
  '5xxErrors': metricStatistics,
  FirstByteLatency: metricStatistics,
  TotalRequestLatency: metricStatistics,
} as const satisfies Record<string, readonly MetricStatistic[]>;
export type RequestMetric = keyof typeof requestMetrics;

/** What it counts once a day of the objects in it. */
export type StorageMetric = 'BucketSizeBytes' | 'NumberOfObjects';

export interface MetricQuery {
  bucketName: string;
  metricName: StorageMetric | RequestMetric;
  /** In seconds; a day for what is counted once a day, and an hour for requests unless given. */
  period?: number | undefined;
  /** ISO text. */
  startTime: string;
  endTime: string;
  statistics?: readonly MetricStatistic[] | undefined;
  /** For the size of a bucket; S3 Standard unless given. */
  storageType?: string | undefined;
  /** For requests: the configuration that counts them. */
  filterId?: string | undefined;
}

export interface MetricDatapoint {
  /** ISO text in UTC. */
  timestamp: string;
  average?: number | undefined;
  sum?: number | undefined;
  minimum?: number | undefined;
  maximum?: number | undefined;
  sampleCount?: number | undefined;
  unit?: string | undefined;
}

export interface MetricSeries {
  /** The oldest first. */
  datapoints: MetricDatapoint[];
  /** Why there may be none. */
  hint?: string | undefined;
}

/** Which requests are counted; one of these. */
export interface MetricsFilterChoice {
  prefix?: string | undefined;
  tag?: { key: string; value: string } | undefined;
  accessPointArn?: string | undefined;
}

export interface MetricsConfiguration {
  id: string;
  /** Without one, all requests are counted. */
  filter?:
    | (MetricsFilterChoice & {
        /** Several conditions, as S3 tells them. */
        and?: Record<string, unknown> | undefined;
      })
    | undefined;
}

export interface AnalyticsConfiguration {
  id: string;
  filter?: Pick<MetricsFilterChoice, 'prefix' | 'tag'> | undefined;
  storageClassAnalysis?:
    | {
        dataExport?:
          | {
              outputSchemaVersion?: string | undefined;
              destination?:
                | { bucket?: string | undefined; prefix?: string | undefined; format?: string | undefined }
                | undefined;
            }
          | undefined;
      }
    | undefined;
}

/** What a bucket holds in which storage class, and what CloudWatch counts of it. */
export const bucketMetricsRequests = {
  getBucketStorageAnalysis: request<
    { bucketName: string; prefix?: string | undefined; maxKeys?: number | undefined },
    Answer<StorageAnalysis>
  >('getBucketStorageAnalysis', 'reads'),
  getBucketCloudWatchMetrics: request<MetricQuery, Answer<MetricSeries>>(
    'getBucketCloudWatchMetrics',
    'reads',
  ),
  listBucketMetricsConfigurations: request<
    { bucketName: string },
    Answer<{ configurations: MetricsConfiguration[] }>
  >('listBucketMetricsConfigurations', 'reads'),
  /** Replaces one with the same id. */
  putBucketMetricsConfiguration: request<
    { bucketName: string; id: string; filter?: MetricsFilterChoice | undefined },
    Answer
  >('putBucketMetricsConfiguration', 'changes'),
  deleteBucketMetricsConfiguration: request<{ bucketName: string; id: string }, Answer>(
    'deleteBucketMetricsConfiguration',
    'changes',
  ),
  listBucketAnalyticsConfigurations: request<
    { bucketName: string },
    Answer<{ configurations: AnalyticsConfiguration[] }>
  >('listBucketAnalyticsConfigurations', 'reads'),
};
