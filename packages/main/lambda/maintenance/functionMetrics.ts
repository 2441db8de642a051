/*
 * Fetches six Lambda metrics from CloudWatch in one request and reduces them to chart series and
 * totals. The metrics table drives both directions: its keys become the query ids, and the same
 * ids pick the results out of the answer. The range decides how wide each point is, so a longer
 * range does not mean far more points.
 */
import type { CloudWatch } from '@aws-sdk/client-cloudwatch';
import type { LambdaMetric, LambdaMetrics, MetricPoint } from '@corvane/bridge/lambda/maintenance.ts';
import { functionNameFromArn } from './functionNameFromArn.ts';

/** By the hours that are shown, how many seconds each point stands for. */
const periods = new Map([
  [1, 60],
  [3, 300],
  [24, 900],
  [168, 3600],
]);

/**
 * The keys are sent as query ids, which CloudWatch requires to begin with a lowercase letter; a
 * new key must keep to that.
 */
const metrics: Record<LambdaMetric, [MetricName: string, Stat: string]> = {
  invocations: ['Invocations', 'Sum'],
  errors: ['Errors', 'Sum'],
  throttles: ['Throttles', 'Sum'],
  durationAvg: ['Duration', 'Average'],
  durationP99: ['Duration', 'p99'],
  concurrency: ['ConcurrentExecutions', 'Maximum'],
};

interface MetricsAsked {
  functionName: string;
  rangeHours?: number | undefined;
  qualifier?: string | undefined;
}

/** How often a function has run, how long that took, and how often it failed. */
export async function readFunctionMetrics(
  cloudWatch: CloudWatch,
  { functionName, rangeHours: asked = 24, qualifier }: MetricsAsked,
): Promise<LambdaMetrics> {
  const name = functionNameFromArn(functionName);
  // A range without an entry in periods falls back to a day: 6 hours becomes 24, with 900 seconds
  // a point. The reply carries the range really used. The lookup after this line therefore finds a
  // period.
  const rangeHours = periods.has(asked) ? asked : 24;
  const periodSeconds = periods.get(rangeHours)!;
  const EndTime = new Date();
  // CloudWatch matches the exact set of dimensions, so the name alone reads the whole function,
  // while adding Resource, such as shout:live, narrows it to one alias or version. A qualifier
  // inside the ARN has been dropped by now; only the separate field narrows.
  const Dimensions = [
    { Name: 'FunctionName', Value: name },
    ...(qualifier ? [{ Name: 'Resource', Value: `${name}:${qualifier}` }] : []),
  ];
  const { MetricDataResults = [] } = await cloudWatch.getMetricData({
    StartTime: new Date(EndTime.getTime() - rangeHours * 3_600_000),
    EndTime,
    ScanBy: 'TimestampAscending',
    MetricDataQueries: Object.entries(metrics).map(([Id, [MetricName, Stat]]) => ({
      Id,
      ReturnData: true,
      MetricStat: {
        Metric: { Namespace: 'AWS/Lambda', MetricName, Dimensions },
        Period: periodSeconds,
        Stat,
      },
    })),
  });
  // Times and values are parallel lists, joined by position. A metric without a result gives an
  // empty series.
  const pointsOf = (id: string): MetricPoint[] => {
    const { Timestamps = [], Values = [] } = MetricDataResults.find(({ Id }) => Id === id) ?? {};
    return Timestamps.map((time, place) => ({ t: time.getTime(), v: Values[place] ?? 0 }));
  };
  const series = Object.fromEntries(Object.keys(metrics).map((id) => [id, pointsOf(id)]));
  return totalled({ rangeHours, periodSeconds, series: series as LambdaMetrics['series'] });
}

/**
 * Each period weighs the same in durationAvgMs: points of 100 and 300 give 200, however many runs
 * each stands for. Without invocations the error rate is 0, which avoids dividing by zero.
 */
function totalled(read: Omit<LambdaMetrics, 'totals'>): LambdaMetrics {
  const { series } = read;
  const sum = (points: MetricPoint[]) => points.reduce((total, { v }) => total + v, 0);
  // The leading 0 is the answer for an empty series, where Math.max alone would give -Infinity.
  const most = (points: MetricPoint[]) => Math.max(0, ...points.map(({ v }) => v));
  const [invocations, errors] = [sum(series.invocations), sum(series.errors)];
  return {
    ...read,
    totals: {
      invocations,
      errors,
      throttles: sum(series.throttles),
      errorRate: invocations ? errors / invocations : 0,
      durationAvgMs: series.durationAvg.length ? sum(series.durationAvg) / series.durationAvg.length : 0,
      durationP99Ms: most(series.durationP99),
      maxConcurrency: most(series.concurrency),
    },
  };
}
