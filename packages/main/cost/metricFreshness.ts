import type { MetricFreshness } from '@corvane/bridge/cost/bucketCost.ts';

const hour = 3_600_000;
/** Daily figures come a day or two late. */
const staleAfterHours = 72;

/** When the newest of several figures is from, in milliseconds; undefined when there is none. */
export function pickLatestMs(figures: readonly { latestTs?: number | undefined }[]): number | undefined {
  const times = figures.flatMap(({ latestTs }) => (Number.isFinite(latestTs) ? latestTs! : []));
  return times.length > 0 ? Math.max(...times) : undefined;
}

/** How old the newest figure of a daily metric is. */
export function classifyMetricFreshness(latestMs: number | undefined, nowMs = Date.now()): MetricFreshness {
  if (latestMs === undefined || !Number.isFinite(latestMs)) {
    return { metricStatus: 'missing', metricLatestAt: null, metricAgeHours: null };
  }
  const age = Math.max(0, (nowMs - latestMs) / hour);
  return {
    metricStatus: age > staleAfterHours ? 'stale' : 'fresh',
    metricLatestAt: new Date(latestMs).toISOString(),
    metricAgeHours: Math.round(age * 10) / 10,
  };
}
