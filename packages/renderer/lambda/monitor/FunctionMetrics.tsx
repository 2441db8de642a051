/*
 * Shows a function's CloudWatch figures for a chosen period, with a switch for the period and a
 * button that reads again. The period belongs to the parent: it comes in as hours, a choice goes
 * out through onChoose, and the new hours change the key of the reading, so that period is read.
 * Until there is data, a loading state or a failure stands in place of the tiles. Once there is
 * data the tiles stay, with RereadFailure above them.
 */
import type { LambdaMetrics } from '@corvane/bridge/lambda/maintenance.ts';
import { ReadFailure, RereadFailure } from '../../bucket-settings/index.ts';
import { useRead } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { Button, ModeSwitch, PageState } from '../../ui/index.ts';
import { functionPlaceOf } from '../functionPlace.ts';
import { MetricTile } from './MetricTile.tsx';

/** By their hours. */
const periods = { 1: '1h', 3: '3h', 24: '24h', 168: '7d' };

interface Props {
  /**
   * Sent whole as the function's name; its region and qualifier are also taken from it, so an ARN
   * ending in ":resize:live" asks for the figures of "live".
   */
  functionArn: string;
  /** How far back. */
  hours: number;
  onChoose: (hours: number) => void;
}

/** How often a function has run, how long that took, and how often it failed. */
export function FunctionMetrics({ functionArn, hours, onChoose }: Props) {
  const { region, qualifier } = functionPlaceOf(functionArn);
  // The key needs neither region nor qualifier, as both follow from the ARN. With a staleTime of 0
  // a reading counts as out of date at once.
  const reading = useRead({
    key: ['functionMetrics', functionArn, hours],
    request: () =>
      api.lambdaBuilderGetFunctionMetrics({
        functionName: functionArn,
        region,
        rangeHours: hours,
        qualifier,
      }),
    staleTime: 0,
  });
  // The switch works with the keys of periods as strings, so 168 goes in as "168" and comes back
  // through Number. The cast checks nothing: hours must be one of those keys.
  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <ModeSwitch
          label="Period"
          modes={periods}
          mode={String(hours) as `${keyof typeof periods}`}
          onChange={(next) => onChoose(Number(next))}
        />
        <Button
          variant="outline"
          className="ml-auto"
          loading={reading.isFetching}
          loadingText="Loading…"
          onClick={() => reading.refetch()}
        >
          Refresh
        </Button>
      </div>
      {reading.isPending ? (
        <PageState variant="loading" title="Loading metrics…" />
      ) : reading.isLoadingError ? (
        <ReadFailure what="the metrics" permission="cloudwatch:GetMetricData" reading={reading} />
      ) : (
        <>
          <RereadFailure what="metrics" reading={reading} />
          <MetricTiles metrics={reading.data} />
        </>
      )}
    </div>
  );
}

/**
 * The error rate is a fraction: 0.0025 becomes 0.25 and is shown as "0.3%".
 */
function MetricTiles({ metrics: { totals, series } }: { metrics: LambdaMetrics }) {
  // A single error or throttle is enough for the danger tone; the other tiles keep the default.
  const toneOf = (count: number) => (count > 0 ? 'danger' : 'default');
  return (
    <>
      <div className="@container">
        <div className="grid @md:grid-cols-2 @2xl:grid-cols-3 gap-3">
          <MetricTile
            label="Invocations"
            value={formatCount(totals.invocations)}
            points={series.invocations}
          />
          <MetricTile
            label={`Errors (${(totals.errorRate * 100).toFixed(1)}%)`}
            value={formatCount(totals.errors)}
            points={series.errors}
            tone={toneOf(totals.errors)}
          />
          <MetricTile
            label="Throttles"
            value={formatCount(totals.throttles)}
            points={series.throttles}
            tone={toneOf(totals.throttles)}
          />
          <MetricTile
            label="Avg duration"
            value={formatDuration(totals.durationAvgMs)}
            points={series.durationAvg}
          />
          <MetricTile
            label="p99 duration"
            value={formatDuration(totals.durationP99Ms)}
            points={series.durationP99}
          />
          <MetricTile
            label="Peak concurrency"
            value={formatCount(totals.maxConcurrency)}
            points={series.concurrency}
          />
        </div>
      </div>
      <p className="text-muted text-xs">CloudWatch metrics arrive about a minute after invocations.</p>
    </>
  );
}

/**
 * The unit is chosen before rounding: 1250 gives "1.25 s", while 999.6 is below 1000 and gives
 * "1000 ms".
 */
function formatDuration(milliseconds: number): string {
  return milliseconds >= 1000 ? `${(milliseconds / 1000).toFixed(2)} s` : `${milliseconds.toFixed(0)} ms`;
}
