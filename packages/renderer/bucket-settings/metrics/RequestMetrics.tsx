/*
 * Shows one request metric of one configuration, with the latest hour as the large figure. The
 * user's three choices are kept as state, but configuration and statistic are checked against what
 * is on offer at each render before they enter the query. The query then drives the reading, and
 * the same statistic picks the values out of the answer and formats them. Without a configuration
 * nothing is requested and a hint takes the place of the fields.
 */
import { type MetricStatistic, requestMetrics } from '@corvane/bridge/cost/bucketMetrics.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { useState } from 'react';
import { ChoiceField, Section } from '../../ui/index.ts';
import { Figure, MetricCard } from './MetricCard.tsx';
import {
  formatMetricValue,
  metricStatisticLabels,
  requestMetricCatalogue,
  type ShownRequestMetric,
  valuesOf,
} from './metricChoices.ts';
import type { MetricSpan } from './StorageMetrics.tsx';
import { useBucketCloudWatchMetric } from './useBucketMetrics.ts';

/** How often a bucket was asked, hour by hour, as far as one of its configurations counts that. */
export function RequestMetrics({ ids, ...span }: MetricSpan & { ids: readonly string[] }) {
  const [chosenId, setChosenId] = useState('');
  const [metric, setMetric] = useState<ShownRequestMetric>('AllRequests');
  const [chosenStatistic, setStatistic] = useState<MetricStatistic>('Sum');
  // Derived at each render rather than stored, so a configuration that was deleted gives way to
  // the first one left without an effect to reset it. With no ids the result is empty, which below
  // means there is nothing to ask for.
  const id = ids.includes(chosenId) ? chosenId : (ids[0] ?? '');
  const offered: readonly MetricStatistic[] = requestMetrics[metric];
  // Metrics differ in the statistics they offer. A choice the new metric lacks falls back to its
  // first, while the state keeps the old choice, so it returns with a metric that offers it.
  const statistic = offered.includes(chosenStatistic) ? chosenStatistic : offered[0]!;
  const { label, unit } = requestMetricCatalogue[metric];
  // The period is in seconds, one hour, which the section's title and the words "latest hour" rely
  // on.
  const query = { ...span, metricName: metric, period: 3600, statistics: [statistic], filterId: id };
  // Hooks must run on every render, so the query is made even without an id and merely kept from
  // being sent.
  const reading = useBucketCloudWatchMetric(query, id !== '');
  const told = (value: number) => formatMetricValue(value, unit, statistic);
  return (
    <Section title="Request Metrics (Last 14 Days, hourly)">
      {id === '' ? (
        <p className="text-muted">
          Request metrics are published only for a request metrics configuration. Add one below, then choose
          it here.
        </p>
      ) : (
        <div className="grid gap-3">
          <div className="grid grid-cols-3 gap-3">
            <ChoiceField
              label="Configuration"
              name="Request metrics configuration"
              choices={Object.fromEntries(ids.map((each) => [each, visibleName(each)]))}
              value={id}
              onChange={setChosenId}
            />
            <ChoiceField
              label="Metric"
              name="Request metric"
              choices={mapLabels(requestMetricCatalogue)}
              value={metric}
              onChange={setMetric}
            />
            <ChoiceField<string>
              label="Statistic"
              choices={Object.fromEntries(offered.map((each) => [each, metricStatisticLabels[each]]))}
              value={statistic}
              disabled={offered.length === 1}
              onChange={(next) => setStatistic(next as MetricStatistic)}
            />
          </div>
          <MetricCard
            title={`${label} · ${metricStatisticLabels[statistic]} · ${visibleName(id)}`}
            reading={reading}
          >
            {({ datapoints }) => {
              // Oldest first, so the last value is the latest hour that has one. An empty series
              // shows as 0.
              const values = valuesOf(datapoints, statistic);
              // Adding up hours makes sense for sums alone, so the total is shown for that
              // statistic and no other.
              const total = values.reduce((sum, value) => sum + value, 0);
              return (
                <>
                  <Figure>{told(values.at(-1) ?? 0)}</Figure>
                  <p className="text-muted text-xs">
                    latest hour{statistic === 'Sum' && ` · 14-day total: ${told(total)}`}
                  </p>
                </>
              );
            }}
          </MetricCard>
        </div>
      )}
    </Section>
  );
}

/**
 * Object.entries loses the names as a type, so the return type restores them and ChoiceField can
 * hand back a metric name instead of any string.
 */
function mapLabels<Name extends string>(catalogue: Record<Name, { label: string }>): Record<Name, string> {
  const labels = Object.entries<{ label: string }>(catalogue).map(([name, { label }]) => [name, label]);
  return Object.fromEntries(labels);
}
