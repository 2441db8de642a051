/*
 * Turns the status and age of a metric into one of three notes: a warning that there are no
 * figures, a warning that they are old, or a quiet line for fresh ones.
 */
import type { MetricFreshness } from '@corvane/bridge/cost/bucketCost.ts';
import { InlineNotice } from '../../ui/index.ts';
import { useTranslation } from '../../window/index.ts';

/** Says how far the figures behind an estimate can be relied on. */
export function MetricNote({ cost: { metricStatus, metricAgeHours } }: { cost: MetricFreshness }) {
  const { t } = useTranslation();
  // Called before the status is looked at, since hooks must run in the same order on every render.
  const age = useMetricAge(metricAgeHours);
  if (metricStatus === 'missing') {
    // The sentence is split at its placeholder so that the metric's name can be set as code
    // wherever a translation puts it.
    const [before, after] = t('sidebar.cost.noMetricsDetail').split('{metric}');
    return (
      <InlineNotice variant="warning" title={t('sidebar.cost.noMetrics')}>
        {before}
        <code className="font-mono text-code">BucketSizeBytes</code>
        {after}
      </InlineNotice>
    );
  }
  if (metricStatus === 'stale') {
    return <InlineNotice variant="warning">{t('sidebar.cost.staleNote', { age })}</InlineNotice>;
  }
  return (
    <p className="text-pretty text-muted text-xs">
      {/* Lines break between the two first. */}
      <span className="inline-block">{t('sidebar.cost.freshNote', { age })} ·</span>{' '}
      <span className="inline-block">{t('sidebar.cost.freshLag')}</span>
    </p>
  );
}

/**
 * The limits apply before rounding: 47.6 gives 48 hours, while exactly 48 gives 2 days and 80
 * gives 3.
 */
function useMetricAge(hours: number | null): string {
  const { t } = useTranslation();
  if (hours === null) return '—';
  if (hours < 1) return t('sidebar.cost.ageUnderHour');
  if (hours < 48) return t('sidebar.cost.ageHours', { hours: Math.round(hours) });
  return t('sidebar.cost.ageDays', { days: Math.round(hours / 24) });
}
