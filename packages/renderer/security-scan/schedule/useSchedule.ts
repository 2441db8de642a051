import type { ScheduledScan } from '@corvane/bridge/security-scan/schedules.ts';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { useEffectiveRegion } from '../../connections/index.ts';
import { useChange, useRead } from '../../requests/index.ts';

const schedulesKey = ['scanSchedules'];
const hoursInMonth = 730;
/** More than these no scheduled scan looks at. */
export const mostScheduled = 5000;

const reading = {
  key: schedulesKey,
  request: () => api.zavuScansList(),
  reason: 'Failed to list the schedules',
  isGlobal: true,
  staleTime: 0,
  // It changes while nobody does anything.
  refetchInterval: 60_000,
};

/** All schedules of the signed-in profile. */
export function useSchedules() {
  return useRead(reading);
}

/** When the scan of a bucket is to run again, if it was scheduled. */
export function useSchedule(bucketName: string) {
  return useRead({
    ...reading,
    // One made anew stands behind the one of an earlier sign-in.
    select: ({ schedules }) => ({ schedule: schedules.findLast(({ bucket }) => bucket === bucketName) }),
  });
}

/** Schedules the scan of a bucket, or pauses that. */
export function useScheduleChange(bucket: string, schedule: ScheduledScan | undefined) {
  const effectiveRegion = useEffectiveRegion();
  const region = schedule?.region ?? effectiveRegion;
  const touches = () => [schedulesKey];
  const make = useChange({
    request: (cadenceHours: number) => api.zavuScansSchedule({ bucket, region, cadenceHours }),
    reason: 'Failed to schedule the scan',
    touches,
    name: 'Scheduled scan',
    review: (cadenceHours) => ({
      operation: 's3-security-scan',
      region,
      resource: `s3://${bucket}/`,
      usage: {
        objectCount: Math.ceil(hoursInMonth / cadenceHours) * mostScheduled,
        recurringMonthly: true,
      },
      details: [
        `Each scan reads up to 1 MiB from the beginning of each text file, and the access rights of each object, of which there may be ${mostScheduled.toLocaleString()}.`,
      ],
    }),
  });
  const pause = useChange({
    request: () => api.zavuScansSchedule({ bucket, region, enabled: false }),
    reason: 'Failed to pause the schedule',
    touches,
  });
  return useSettingChange(
    async (cadenceHours: number | undefined) => {
      await (cadenceHours === undefined ? pause() : make(cadenceHours));
      return undefined;
    },
    { title: 'Schedule not changed', tellsDeclined: false },
  );
}
