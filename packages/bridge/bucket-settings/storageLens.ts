import { orEmpty, packed, reply, request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { StorageLensSpec } from './storageLensSpec.ts';

/** Where a dashboard is, or is to be: the session's Region and account unless they are named. */
export interface StorageLensPlace {
  region?: string | undefined;
  accountId?: string | undefined;
}

/** One of the account's Storage Lens dashboards. */
export interface StorageLensDashboard {
  id: string;
  arn?: string | undefined;
  isEnabled: boolean;
  /** The Region that keeps the dashboard and its figures, whatever Regions these are about. */
  homeRegion?: string | undefined;
}

/** All that AWS keeps of a dashboard, in its own names. What is not named here is sent back as it came. */
export interface StorageLensConfiguration {
  Id: string | undefined;
  IsEnabled: boolean | undefined;
  DataExport?: { CloudWatchMetrics?: { IsEnabled: boolean | undefined } | undefined } | undefined;
}

/** The figure of one day. */
export interface StorageLensPoint {
  /** The beginning of the day, as ISO text in UTC. */
  timestamp: string;
  value: number | null;
  unit: string | null;
}

/** The account's Storage Lens dashboards. */
export const storageLensRequests = {
  /** Answers with all of them. */
  storageLensList: packed(
    'storageLens:list',
    'reads',
    orEmpty<StorageLensPlace>,
    reply<Answer<{ configurations: StorageLensDashboard[] }>>(),
  ),
  storageLensGet: request<
    { configId: string } & StorageLensPlace,
    Answer<{
      configuration: StorageLensConfiguration | null;
      /** The name of something in it that is not in `configuration`, and would be lost if that were written back. */
      unknownPart?: string | undefined;
    }>
  >('storageLens:get', 'reads'),
  /** Replaces the whole dashboard. */
  storageLensPut: request<
    { configId: string; configuration: StorageLensConfiguration } & StorageLensPlace,
    Answer
  >('storageLens:put', 'changes'),
  /** Refuses a name that is taken. */
  storageLensCreate: request<
    { spec: StorageLensSpec } & StorageLensPlace,
    Answer<{ configuration: StorageLensConfiguration; homeRegion: string }>
  >('storageLens:create', 'changes'),
  storageLensDelete: request<{ configId: string } & StorageLensPlace, Answer>(
    'storageLens:delete',
    'changes',
  ),
  /** What the dashboard has published to the CloudWatch of its home Region: a figure for each day, the oldest first. */
  storageLensMetrics: request<
    {
      configId: string;
      /** As AWS calls it, such as "StorageBytes". */
      metricName: string;
      /** 14 unless it is said. */
      days?: number | undefined;
      /** The dashboard's home Region. */
      region?: string | undefined;
    },
    Answer<{ metricName: string; points: StorageLensPoint[] }>
  >('storageLens:metrics', 'reads'),
};
