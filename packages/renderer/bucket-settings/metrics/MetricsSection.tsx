/*
 * Lays out a bucket's storage class analysis, its storage figures and its request figures, the
 * last two over one shared time span. The request metrics configurations are read here and go two
 * ways: their ids to the picker of the request figures, the whole list to the part below it. A
 * configuration without an id is left out of the picker.
 */
import { useState } from 'react';
import { Separator } from '../../ui/index.ts';
import { SettingReading } from '../setting/SettingReading.tsx';
import { StorageClassAnalyzer } from '../storage-class/StorageClassAnalyzer.tsx';
import { MetricsConfigurations } from './MetricsConfigurations.tsx';
import { RequestMetrics } from './RequestMetrics.tsx';
import { StorageMetrics } from './StorageMetrics.tsx';
import { useMetricsConfigurations } from './useBucketMetrics.ts';

/** What a bucket holds and how often it is asked, as far as AWS counts that. */
export function MetricsSection({ bucketName }: { bucketName: string }) {
  // The function itself is passed, so React keeps the times of the first render. Fresh times on
  // each render would change the queries, and with them their cache keys, again and again.
  const [times] = useState(lastTwoWeeks);
  const reading = useMetricsConfigurations(bucketName);
  const span = { bucketName, ...times };
  return (
    <div className="grid gap-5">
      <StorageClassAnalyzer bucketName={bucketName} />
      <Separator />
      <StorageMetrics {...span} />
      <Separator />
      <SettingReading
        reading={reading}
        what="request metrics configurations"
        permission="s3:GetMetricsConfiguration"
        capability="metrics"
        loadingText="Loading request metrics configurations..."
      >
        {(configurations) => (
          <>
            <RequestMetrics ids={configurations.flatMap(({ id }) => id || [])} {...span} />
            <Separator />
            <MetricsConfigurations {...{ bucketName, reading, configurations }} />
          </>
        )}
      </SettingReading>
    </div>
  );
}

function lastTwoWeeks() {
  const [start, end] = [new Date(), new Date()];
  // A day below 1 rolls back into the month before: 5 March gives day -9, which is 19 February in
  // a common year.
  start.setDate(start.getDate() - 14);
  return { startTime: start.toISOString(), endTime: end.toISOString() };
}
