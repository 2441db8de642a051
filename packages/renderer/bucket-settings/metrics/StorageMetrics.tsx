/*
 * Shows the latest daily size and object count of a bucket side by side. Both cards read the same
 * metric hook with the span given from outside, each with a query of its own, and take the last
 * average of the series. A series without averages shows as 0.
 */
import { useState } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { formatObjectSize } from '../../text/formatObjectSize.ts';
import { ChoiceField, Section } from '../../ui/index.ts';
import { Figure, MetricCard } from './MetricCard.tsx';
import { storageTypeOptions, valuesOf } from './metricChoices.ts';
import { useBucketCloudWatchMetric } from './useBucketMetrics.ts';

/**
 * The stretch of time that all metric queries of the section share; it is spread into each query
 * as it stands, so its field names must match those of the query.
 */
export interface MetricSpan {
  bucketName: string;
  /** ISO text. */
  startTime: string;
  endTime: string;
}

/** How much a bucket holds, as CloudWatch counts it once a day. */
export function StorageMetrics(span: MetricSpan) {
  // Belongs to the size alone. Another choice changes that query and leaves the object count as it
  // is, since its query names no storage type.
  const [storageType, setStorageType] = useState<keyof typeof storageTypeOptions>('StandardStorage');
  const size = useBucketCloudWatchMetric({ ...span, metricName: 'BucketSizeBytes', storageType });
  const objects = useBucketCloudWatchMetric({ ...span, metricName: 'NumberOfObjects' });
  return (
    <Section title="CloudWatch Metrics (Last 14 Days)">
      <div className="grid grid-cols-2 gap-3">
        <MetricCard
          title="BucketSizeBytes (daily average)"
          reading={size}
          choice={
            <ChoiceField
              label="Storage type"
              choices={storageTypeOptions}
              value={storageType}
              onChange={setStorageType}
            />
          }
        >
          {({ datapoints }) => (
            <Figure>{formatObjectSize(valuesOf(datapoints, 'Average').at(-1) ?? 0)}</Figure>
          )}
        </MetricCard>
        <MetricCard title="NumberOfObjects (all storage types)" reading={objects}>
          {({ datapoints }) => (
            <Figure>{formatCount(Math.round(valuesOf(datapoints, 'Average').at(-1) ?? 0))}</Figure>
          )}
        </MetricCard>
      </div>
    </Section>
  );
}
