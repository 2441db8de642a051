/*
 * Holds what the form collects, turns it into the spec that the bridge takes, and finds its faults
 * field by field. Checking and sending both go through `toStorageLensSpec`, so what was checked is
 * what is sent.
 */
import {
  type StorageLensScope,
  type StorageLensSpec,
  validateStorageLensSpec,
} from '@corvane/bridge/bucket-settings/storageLensSpec.ts';

/** What the user has filled in for a new dashboard. */
export interface StorageLensDraft {
  id: string;
  isEnabled: boolean;
  scope: StorageLensScope['type'];
  /** Names as they were typed, with blanks or commas between them. */
  buckets: string;
  regions: string;
  hasActivityMetrics: boolean;
  hasAdvancedMetrics: boolean;
  exportBucket: string;
  exportPrefix: string;
  exportFormat: 'CSV' | 'Parquet';
}

export const emptyStorageLensDraft: StorageLensDraft = {
  id: '',
  isEnabled: true,
  scope: 'all',
  buckets: '',
  regions: '',
  hasActivityMetrics: false,
  hasAdvancedMetrics: false,
  exportBucket: '',
  exportPrefix: '',
  exportFormat: 'CSV',
};

/**
 * Without a bucket there is no `export`, even if a prefix is left over. An empty prefix is left
 * out as well: ` reports ` alone gives bucket `reports` and the format.
 */
export function toStorageLensSpec(draft: StorageLensDraft): StorageLensSpec {
  const [bucket, prefix] = [draft.exportBucket.trim(), draft.exportPrefix.trim()];
  return {
    id: draft.id.trim(),
    enabled: draft.isEnabled,
    scope: scopeOf(draft),
    activityMetrics: draft.hasActivityMetrics,
    advancedMetrics: draft.hasAdvancedMetrics,
    ...(bucket && { export: { bucket, ...(prefix && { prefix }), format: draft.exportFormat } }),
  };
}

function scopeOf({ scope, buckets, regions }: StorageLensDraft): StorageLensScope {
  switch (scope) {
    case 'all':
      return { type: scope };
    case 'buckets':
      return { type: scope, buckets: splitListWords(buckets) };
    case 'regions':
      return { type: scope, regions: splitListWords(regions) };
  }
}

/**
 * `films, photos` gives two names. The filter drops the empty pieces that a separator at either
 * end leaves, so blank text gives an empty list.
 */
function splitListWords(text: string): string[] {
  return text.split(/[\s,]+/).filter(Boolean);
}

/** What is wrong with it, by field. */
export function findStorageLensFaults(
  draft: StorageLensDraft,
): Partial<Record<keyof StorageLensDraft, string | undefined>> {
  const { id, scope, export: destination, ...rest } = toStorageLensSpec(draft);
  // Checks one part with sound values in place of the id and scope and with no export, so that a
  // fault in one field is not reported at another.
  const check = (part: Partial<StorageLensSpec>) =>
    validateStorageLensSpec({ ...rest, id: 'sound', scope: { type: 'all' }, ...part });
  // Only the chosen scope is judged, so text left in the hidden field does not block the form. The
  // export is checked as a whole: a fault in its prefix would show at the bucket, too.
  return {
    id: check({ id }),
    ...(scope.type === 'buckets' && {
      buckets: scope.buckets.length ? check({ scope }) : 'List at least one bucket.',
    }),
    ...(scope.type === 'regions' && {
      regions: scope.regions.length ? check({ scope }) : 'List at least one Region.',
    }),
    exportBucket: check({ export: destination }),
  };
}
