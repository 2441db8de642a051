import { ask, request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/**
 * A bucket's scan that runs again and again for who has scheduled it. It is stored: fields keep their names. Times are ISO
 * texts.
 */
export interface ScheduledScan {
  bucket: string;
  region: string;
  cadenceHours: number;
  enabled: boolean;
  /** Those of earlier versions name neither the profile nor whom AWS took it for, and never run. */
  profile?: string | undefined;
  identity?: string | undefined;
  /** Another one after each change by the user. */
  revision?: string | undefined;
  nextRunAt: string;
  lastRunAt?: string | undefined;
  lastRunId?: string | undefined;
  lastStatus?: ScheduleStatus | undefined;
  /** What kept the last scan from its end, or from its start. */
  lastError?: string | undefined;
  lastSuccessfulRunId?: string | undefined;
  /** The scan with which that was compared; nothing for the first one. */
  comparisonRunId?: string | undefined;
  newlyPublicCount?: number | undefined;
  resolvedPublicCount?: number | undefined;
  /** Some of the keys that are newly public. */
  publicDiffSample?: string[] | undefined;
}

type ScheduleStatus =
  'started' | 'success' | 'failed' | 'waiting-auth' | 'review-required' | 'already-running';

/** In hours. */
export const longestCadence = 720;

export const scheduleRequests = {
  /** Those of the signed-in profile. */
  zavuScansList: ask<Answer<{ schedules: ScheduledScan[] }>>('zavu:scans:list', 'reads'),
  /** Makes or changes the schedule of a bucket, or pauses it. */
  zavuScansSchedule: request<
    {
      bucket: string;
      region: string;
      /** 24 unless given. */
      cadenceHours?: number | undefined;
      enabled?: boolean | undefined;
    },
    Answer<{ schedule: ScheduledScan }>
  >('zavu:scans:schedule', 'reads'),
};
