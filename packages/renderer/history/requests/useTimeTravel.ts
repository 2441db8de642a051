import type { HistoryScope, Moment } from '@corvane/bridge/history/timeTravel.ts';
import { useRead } from '../../requests/index.ts';

/** In milliseconds: a look through a long history takes time and requests. */
const staleTime = 60_000;

/** When something was written or deleted in a scope during the last 30 days, hour by hour. */
export function useTimeTravelTimeline({ bucketName, prefix }: HistoryScope) {
  return useRead({
    key: ['timeTravel', bucketName, 'timeline', prefix],
    request: () => api.timeTravelListTimeline({ bucketName, prefix, lookbackDays: 30 }),
    reason: 'Recent activity is unavailable.',
    staleTime,
    // Whoever comes back may have changed something just now.
    refetchOnMount: 'always',
    retries: 0,
  });
}

/** A folder as it was at a moment, once there is one. */
export function useTimeTravelSnapshot(moment: Moment) {
  return useRead({
    key: ['timeTravel', moment.bucketName, 'snapshot', moment],
    request: () => api.timeTravelListAtTimestamp(moment),
    reason: "Couldn't load snapshot",
    staleTime,
    retries: 0,
    enabled: moment.timestamp !== '',
  });
}
