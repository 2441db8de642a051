/*
 * Holds ready-made fillings for the rule form. Each has only the fields it needs, to be laid over
 * an empty form, and its numbers are texts, as if the user had typed them.
 */
import type { RuleForm } from './editor/ruleForm.ts';

interface LifecycleTemplate {
  /**
   * Label and description are fixed texts that repeat numbers from `values`, so the two have to be
   * changed together. The "7 years" of one label, for instance, are its 2555 days, 7 × 365.
   */
  label: string;
  description: string;
  /** What it fills in. */
  values: Partial<RuleForm>;
}

/** Rules that many buckets want. */
export const lifecycleTemplates: readonly LifecycleTemplate[] = [
  {
    label: 'Abort incomplete multipart uploads (7d)',
    description: 'Recommended for every bucket — cleans up orphan parts that accrue charges.',
    values: { id: 'abort-incomplete-multipart', abortDays: '7' },
  },
  {
    label: 'Tier cold data (→ IA 30d → Glacier 90d)',
    description: 'Stage infrequently accessed data cheaper.',
    values: {
      id: 'cold-data-tiering',
      transitions: [
        { storageClass: 'STANDARD_IA', days: '30' },
        { storageClass: 'GLACIER', days: '90' },
      ],
    },
  },
  {
    label: 'Deep archive + expire after 7 years',
    description: 'Compliance-grade retention with Deep Archive tiering.',
    values: {
      id: 'deep-archive-expire',
      transitions: [{ storageClass: 'DEEP_ARCHIVE', days: '30' }],
      expireDays: '2555',
    },
  },
  {
    label: 'Clean up old versions (30d) + delete markers',
    description: 'For versioned buckets — keep the current version only.',
    values: { id: 'version-housekeeping', versionDays: '30', removesMarkers: true },
  },
  {
    label: 'Full housekeeping (aborts + versions + markers)',
    description: 'Combines the three cost-sinks most buckets leak into.',
    values: { id: 'full-housekeeping', abortDays: '7', versionDays: '90', removesMarkers: true },
  },
];
