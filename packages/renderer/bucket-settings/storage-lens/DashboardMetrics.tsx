/*
 * Draws one metric of a Storage Lens dashboard over a chosen number of days. The choice belongs to
 * the parent: the two selects only report a new one through `onChoose`, and the metrics are then
 * read for the values that come back as props. Points go to `Tiles`. An empty answer goes to
 * `NoMetrics`, which makes a second reading to tell a dashboard that does not publish from one
 * that has no figures yet.
 */
import type { StorageLensDashboard, StorageLensPoint } from '@corvane/bridge/bucket-settings/storageLens.ts';
import { ChartNoAxesColumn, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  IconButton,
  mergeClassNames,
  PageState,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '../../ui/index.ts';
import { ReadFailure, RereadFailure } from '../ReadFailure.tsx';
import { boxLook } from '../setting/boxLook.ts';
import { MetricSparkline } from './MetricSparkline.tsx';
import {
  formatStorageLensDay,
  formatStorageLensMetric,
  type StorageLensMetric,
  storageLensMetricLabels,
} from './storageLensMetrics.ts';
import { useIsPublished, useStorageLensMetrics } from './useStorageLens.ts';

/**
 * Object keys are strings, so the days make a round trip: 14 is given to the select as "14" and
 * turned back with `Number`. Integer-like keys are listed in ascending order, wherever they are
 * written.
 */
const periods = { 7: 'Last 7 days', 14: 'Last 14 days', 30: 'Last 30 days' };

/** What the user looks at of a dashboard. */
export interface Choice {
  /**
   * The metric and the days travel together; a select that changes one must copy the other, or it
   * would be lost.
   */
  metric: StorageLensMetric;
  days: number;
}

interface Props {
  dashboard: StorageLensDashboard;
  choice: Choice;
  onChoose: (choice: Choice) => void;
}

/** One of a dashboard's metrics over some days. */
export function DashboardMetrics({ dashboard, choice, onChoose }: Props) {
  const { metric, days } = choice;
  // Read for the current dashboard, metric and days, so a change to one of them asks for other
  // points. A failed first load replaces the content, while `RereadFailure` stands above points
  // that are already there.
  const reading = useStorageLensMetrics(dashboard, metric, days);
  return (
    <section aria-label="Metrics" className="flex flex-1 flex-col gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <Choose
          name="Metric"
          choices={storageLensMetricLabels}
          value={metric}
          onChange={(next) => onChoose({ ...choice, metric: next as StorageLensMetric })}
        />
        <Choose
          name="Period"
          choices={periods}
          value={String(days)}
          onChange={(next) => onChoose({ ...choice, days: Number(next) })}
        />
        <IconButton label="Refresh metrics" loading={reading.isFetching} onClick={() => reading.refetch()}>
          <RefreshCw aria-hidden />
        </IconButton>
      </div>
      {reading.isPending ? (
        <PageState variant="loading" className="flex-1" title="Loading metrics…" />
      ) : reading.isLoadingError ? (
        <ReadFailure what="metrics" permission="cloudwatch:GetMetricStatistics" reading={reading} />
      ) : (
        <>
          <RereadFailure what="metrics" reading={reading} />
          {reading.data.length ? (
            <Tiles dashboard={dashboard} choice={choice} points={reading.data} />
          ) : (
            // Whoever looks for metrics again may have had them published since.
            <NoMetrics key={reading.dataUpdatedAt} dashboard={dashboard} choice={choice} />
          )}
        </>
      )}
    </section>
  );
}

/**
 * Works on plain strings, with the keys of `choices` as values and its entries as labels. Callers
 * turn the string back into their own type.
 */
function Choose(props: {
  name: string;
  choices: Record<string, string>;
  value: string;
  onChange: (value: string) => void;
}) {
  const { name, choices, value, onChange } = props;
  return (
    <Select value={value} onValueChange={onChange}>
      <SelectTrigger aria-label={name} className="w-40">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {Object.entries(choices).map(([each, label]) => (
          <SelectItem key={each} value={each}>
            {label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}

interface TilesProps {
  dashboard: StorageLensDashboard;
  choice: Choice;
  /**
   * Must be in ascending order of time, as the last one is shown as the latest.
   */
  points: readonly StorageLensPoint[];
  /** Stands in place of the chart while there is nothing to draw. */
  hint?: string;
}

function Tiles({ dashboard, choice: { metric, days }, points, hint }: TilesProps) {
  // Undefined for an empty list; the tile then says "no data yet" in place of a day.
  const latest = points.at(-1);
  return (
    <div className="grid grid-cols-[15rem_minmax(0,1fr)] items-start gap-3 max-md:grid-cols-1">
      <Tile title={`Latest (${storageLensMetricLabels[metric]})`}>
        <p className="select-text font-semibold text-xl tabular-nums">
          {formatStorageLensMetric(metric, latest?.value)}
        </p>
        <p className="text-muted text-xs">
          {latest ? formatStorageLensDay(latest.timestamp) : 'no data yet'}
        </p>
      </Tile>
      <Tile title={`Series (${points.length} points)`}>
        {hint ? (
          <p className="min-h-7 content-center text-muted">{hint}</p>
        ) : (
          <MetricSparkline metric={metric} points={points} />
        )}
        <p className="text-muted text-xs">
          Daily, last {days}d · home Region {dashboard.homeRegion ?? '—'}
        </p>
      </Tile>
    </div>
  );
}

/**
 * The title serves twice, as the visible heading and as the accessible name of the section.
 */
function Tile({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className={mergeClassNames('flex flex-col gap-2', boxLook)}>
      <h3 className="font-medium text-muted text-xs">{title}</h3>
      {children}
    </section>
  );
}

/** Says why CloudWatch has nothing of a dashboard. */
function NoMetrics({ dashboard, choice }: Pick<Props, 'dashboard' | 'choice'>) {
  // Asked only here, so a dashboard that has points costs no such check. The caller's key is the
  // time of the metrics reading, so a refresh that is empty again mounts this component anew.
  const reading = useIsPublished(dashboard);
  if (reading.isPending) return <PageState variant="loading" className="flex-1" title="Loading metrics…" />;
  // Only a check that succeeded and said no may claim that the dashboard does not publish. A check
  // that failed leaves this unknown and goes on to the hint.
  if (!reading.isLoadingError && !reading.data)
    return (
      <PageState
        variant="empty"
        className="flex-1"
        icon={<ChartNoAxesColumn />}
        title="This dashboard does not publish to CloudWatch"
        description="Corvane reads metrics there. The S3 console shows those of this dashboard, and can turn publishing on: AWS offers it with the advanced metrics, which it bills."
      />
    );
  // The failed check comes first, since the other two hints hold only for a dashboard known to
  // publish. Of those, an enabled one is told to wait and a disabled one that waiting is no use.
  const hint = reading.isLoadingError
    ? `CloudWatch has no metrics of this dashboard. Whether it publishes them there is not known: ${reading.error.message}`
    : dashboard.isEnabled
      ? 'The first metrics appear within 48 hours.'
      : 'The dashboard is disabled, and gets no metrics.';
  // Reuses the tiles with no points, so the layout stays the same: the series counts 0 points and
  // the hint takes the place of the chart.
  return <Tiles dashboard={dashboard} choice={choice} points={[]} hint={hint} />;
}
