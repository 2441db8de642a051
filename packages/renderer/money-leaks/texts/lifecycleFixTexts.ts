import type { LifecycleFix } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';

/** What a fix lets S3 do, in one sentence. */
export function describeLifecycleFix(fix: LifecycleFix): string {
  switch (fix.kind) {
    case 'abort-mpu':
      return `Abort incomplete multipart uploads ${fix.days} day(s) after they start`;
    case 'noncurrent-expiration': {
      const kept = fix.newerNoncurrentVersions
        ? `, always keeping the ${fix.newerNoncurrentVersions} newest`
        : '';
      return `Permanently delete versions ${fix.noncurrentDays} day(s) after they become noncurrent${kept}`;
    }
    case 'expired-delete-markers':
      return 'Remove delete markers that have no versions left behind them';
    case 'transition': {
      const target = fix.storageClass === 'STANDARD_IA' ? 'Standard-IA' : 'Intelligent-Tiering';
      return `Transition current objects to ${target} ${fix.days} day(s) after creation`;
    }
    case 'log-expiration': {
      const others = fix.noncurrentDays
        ? ` and delete their noncurrent versions after ${fix.noncurrentDays} day(s)`
        : '';
      return `Expire objects under "${fix.prefix || '(entire bucket)'}" ${fix.days} day(s) after creation${others}`;
    }
  }
}

export function lifecycleFixDeletesData({ kind }: LifecycleFix): boolean {
  return kind === 'noncurrent-expiration' || kind === 'log-expiration' || kind === 'abort-mpu';
}

/** After how many days a fix does something; nothing for one that does not wait. */
export function lifecycleFixDays(fix: LifecycleFix): number | undefined {
  if (fix.kind === 'expired-delete-markers') return undefined;
  return fix.kind === 'noncurrent-expiration' ? fix.noncurrentDays : fix.days;
}

const mostDays = 36_500;

/** From how many days to how many a fix can wait. */
export function lifecycleFixRange(fix: LifecycleFix): { min: number; max: number } {
  if (fix.kind === 'abort-mpu') return { min: 1, max: 3650 };
  if (fix.kind !== 'transition') return { min: 1, max: mostDays };
  return { min: fix.storageClass === 'STANDARD_IA' ? 30 : 0, max: mostDays };
}

/** The nearest whole number of days within bounds; the least for what is no number. */
export function clampLifecycleDays(value: unknown, min: number, max = mostDays): number {
  return Number.isFinite(value) ? Math.min(max, Math.max(min, Math.round(Number(value)))) : min;
}

/** The same fix after another number of days, as near to these as it can be. */
export function withLifecycleFixDays<Fix extends LifecycleFix>(fix: Fix, days: unknown): Fix {
  if (fix.kind === 'expired-delete-markers') return fix;
  const { min, max } = lifecycleFixRange(fix);
  const name = fix.kind === 'noncurrent-expiration' ? 'noncurrentDays' : 'days';
  return { ...fix, [name]: clampLifecycleDays(days, min, max) };
}
