/** The dashboard that AWS makes in every account. It can be disabled, but never deleted. */
export const DEFAULT_STORAGE_LENS_ID = 'default-account-dashboard';

/** Which buckets a dashboard is about. */
export type StorageLensScope =
  { type: 'all' } | { type: 'buckets'; buckets: string[] } | { type: 'regions'; regions: string[] };

/** A new Storage Lens dashboard, as users choose it. */
export interface StorageLensSpec {
  id: string;
  enabled: boolean;
  scope: StorageLensScope;
  activityMetrics: boolean;
  /** Those for saving costs and protecting data. */
  advancedMetrics: boolean;
  /** Where the metrics are written every day, as CSV unless said otherwise. */
  export?:
    | { bucket: string; format?: 'CSV' | 'Parquet' | undefined; prefix?: string | undefined }
    | undefined;
}

const idPattern = /^[\w.-]{1,64}$/;
const bucketPattern = /^(?!xn--)(?!.*\.\.)[a-z0-9][a-z0-9.-]{1,61}[a-z0-9]$/;
const regionPattern = /^[a-z]{2}(-[a-z]+)+-\d+$/;

/** What is wrong with a dashboard that somebody wants, in a sentence for the user; nothing when it can be made. */
export function validateStorageLensSpec(spec: StorageLensSpec | null | undefined): string | undefined {
  if (!spec) return 'Configuration details are required.';
  if (!fits(idPattern, spec.id))
    return 'Dashboard name must be 1-64 letters, numbers, hyphens, underscores or periods.';
  if (spec.id === DEFAULT_STORAGE_LENS_ID) return 'That name is reserved for the default dashboard.';
  return findScopeFault(spec.scope) ?? findExportFault(spec.export);
}

function findScopeFault(scope: StorageLensScope | undefined): string | undefined {
  if (scope?.type === 'all') return undefined;
  if (scope?.type === 'buckets') {
    if (!scope.buckets?.length) return 'Select at least one bucket.';
    const wrong = scope.buckets.find((name) => !fits(bucketPattern, name));
    return wrong === undefined ? undefined : `"${wrong}" is not a valid bucket name.`;
  }
  if (scope?.type === 'regions') {
    if (!scope.regions?.length) return 'Select at least one Region.';
    const wrong = scope.regions.find((name) => !fits(regionPattern, name));
    return wrong === undefined ? undefined : `"${wrong}" is not a valid AWS Region.`;
  }
  return 'Choose which buckets the dashboard includes.';
}

function findExportFault(destination: StorageLensSpec['export']): string | undefined {
  if (!destination) return undefined;
  if (!fits(bucketPattern, destination.bucket)) return 'Enter a valid export destination bucket name.';
  if (destination.format && !['CSV', 'Parquet'].includes(destination.format))
    return 'Export format must be CSV or Parquet.';
  return undefined;
}

const fits = (pattern: RegExp, value: unknown) => typeof value === 'string' && pattern.test(value);
