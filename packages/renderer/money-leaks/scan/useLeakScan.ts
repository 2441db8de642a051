/*
 * Runs a scan of one bucket or of the whole account and keeps its last report and its progress in
 * React state. A start goes through useChange, which is given the request and what there is to
 * review: rights, target and usage. Progress does not come with the reply but by an event, so it
 * is held apart and handed out just while a start is pending. Stopping is a request of its own and
 * leaves both states alone.
 */
import type { MoneyLeaksReport } from '@corvane/bridge/money-leaks/report.ts';
import type { MoneyLeaksProgress } from '@corvane/bridge/money-leaks/requests.ts';
import { useEffect, useState } from 'react';
import { useSettingChange } from '../../bucket-settings/index.ts';
import { costScanUsage } from '../../cost/index.ts';
import { useChange } from '../../requests/index.ts';
import { limitsOf, type ScanOptions } from './scanOptions.ts';

/** What a scan asks for. It goes on without those that are missing, and says so. */
const permissions = [
  's3:ListAllMyBuckets',
  's3:GetBucketLocation',
  's3:GetLifecycleConfiguration',
  's3:GetBucketVersioning',
  's3:GetBucketLogging',
  's3:GetBucketPolicyStatus',
  's3:GetBucketWebsite',
  's3:ListBucketMultipartUploads',
  's3:ListMultipartUploadParts',
  's3:ListBucketVersions',
  's3:GetMetricsConfiguration',
  'cloudwatch:GetMetricData',
  'cloudfront:ListDistributions',
  'cloudfront:GetDistributionConfig',
  'cloudfront:ListInvalidations',
  'cloudfront:GetInvalidation',
  'cloudtrail:DescribeTrails',
];

/** Looks for money leaks, and keeps what was found last. */
export function useLeakScan() {
  const [report, setReport] = useState<MoneyLeaksReport>();
  const [progress, setProgress] = useState<MoneyLeaksProgress>();
  // What the subscription returns becomes the cleanup of the effect; the empty list keeps it from
  // subscribing again on later renders.
  useEffect(() => api.onMoneyLeaksProgress(setProgress), []);

  const scan = useChange({
    request: (options: ScanOptions) =>
      api.moneyLeaksScan({
        confirm: true,
        ...limitsOf(options),
        buckets: options.bucket ? [options.bucket] : undefined,
      }),
    reason: 'The scan failed',
    name: 'Scan',
    // Uses the same limitsOf as the request, so the usage shown belongs to the limits that are
    // sent.
    review: (options) => {
      const { requestBudget, maxBuckets } = limitsOf(options);
      return {
        operation: 's3-cost-scan',
        ...(options.bucket
          ? { resource: `s3://${options.bucket}` }
          : { region: 'all Regions', resource: 'All buckets of this account' }),
        permissions,
        usage: costScanUsage(requestBudget, maxBuckets),
        details: [
          'The scan only reads. It changes nothing, and opens no file.',
          'Where a right is missing, it goes on without, and the report says so.',
        ],
      };
    },
  });
  const start = useSettingChange(
    async (options: ScanOptions) => {
      // When the scan throws, the former report stays. The progress is cleared either way, or the
      // next start would begin with old numbers.
      try {
        setReport((await scan(options)).report);
      } finally {
        setProgress(undefined);
      }
      return undefined;
    },
    { title: 'Scan failed', tellsDeclined: false },
  );
  const stop = useSettingChange(async () => {
    await api.moneyLeaksHaltScan();
    return undefined;
  });
  return {
    report,
    /** Nothing while the user still reviews what it costs. */
    progress: start.isPending ? progress : undefined,
    start,
    stop,
    forget: () => setReport(undefined),
  };
}
