/*
 * Lists the tabs of the bucket settings as catalog entries, one entry per tab. A single entriesAt
 * call supplies the bucket scope and the path to the settings, and its result is exported
 * directly, without joining several groups.
 */
import { entriesAt } from './entriesAt.ts';

/**
 * None of the entries overrides the scope or path, so a change to the shared path moves all eight
 * together. The tab in each target equals the id without its 'bucket-settings-' prefix:
 * 'bucket-settings-lifecycle' opens tab 'lifecycle'. Keep the two in step when adding one. The
 * merged objects share one path array, because the spread copies the reference; changing that
 * array through one entry would change it for the others. The index, metrics and costs entries set
 * no risk, and the shared fields give none, so the key is absent from their results.
 */
export const bucketSettingsEntries = entriesAt(
  { scope: 'bucket', path: ['Browse', 'More', 'Bucket', 'Settings'] },
  [
    {
      id: 'bucket-settings-versioning',
      title: 'Versioning',
      target: { kind: 'bucket', tool: 'bucket-settings', tab: 'versioning' },
      docs: { pageId: 'bucket-versioning' },
      keywords: 'enable suspend keep history protect overwrite delete',
      risk: 'production',
    },
    {
      id: 'bucket-settings-lifecycle',
      title: 'Lifecycle rules',
      target: { kind: 'bucket', tool: 'bucket-settings', tab: 'lifecycle' },
      docs: { pageId: 'lifecycle-rules' },
      keywords: 'expire expiration transition archive glacier automatically delete old',
      risk: 'destructive',
    },
    {
      id: 'bucket-settings-notifications',
      title: 'Event notifications',
      target: { kind: 'bucket', tool: 'bucket-settings', tab: 'notifications' },
      docs: { pageId: 'event-notifications' },
      keywords: 'sns sqs lambda eventbridge queue topic events',
      risk: 'production',
    },
    {
      id: 'bucket-settings-replication',
      title: 'Replication rules',
      target: { kind: 'bucket', tool: 'bucket-settings', tab: 'replication' },
      docs: { pageId: 'replication-rules' },
      keywords: 'copy another region crr srr backup disaster recovery',
      risk: 'billable',
    },
    {
      id: 'bucket-settings-inventory',
      title: 'S3 Inventory reports',
      target: { kind: 'bucket', tool: 'bucket-settings', tab: 'inventory' },
      docs: { pageId: 'inventory-config' },
      keywords: 'list of objects csv orc parquet schedule',
      risk: 'billable',
    },
    {
      id: 'bucket-settings-index',
      title: 'Local index',
      target: { kind: 'bucket', tool: 'bucket-settings', tab: 'index' },
      docs: { pageId: 'local-inventory-index' },
      keywords: 'inventory fast browsing search offline large bucket',
    },
    {
      id: 'bucket-settings-metrics',
      title: 'Metrics & storage class analysis',
      target: { kind: 'bucket', tool: 'bucket-settings', tab: 'metrics' },
      docs: { pageId: 'metrics-analytics' },
      keywords: 'cloudwatch requests charts monitoring analytics statistics',
    },
    {
      id: 'bucket-settings-costs',
      title: 'Billed costs & Cost Autopilot',
      target: { kind: 'bucket', tool: 'bucket-settings', tab: 'costs' },
      docs: { pageId: 'cost-autopilot' },
      keywords: 'forecast budget anomaly bill spending money guardrail',
    },
  ],
);
