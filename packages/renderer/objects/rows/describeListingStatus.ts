import { formatCount, pluralizeCount } from '../../text/formatNumbers.ts';

const listingSourceLabels = {
  s3: 'Live S3',
  'local-index': 'Local Index',
  's3-metadata': 'S3 Metadata',
} as const;

/** What is known of a listing from its latest page. */
export interface ListingStatus {
  source: keyof typeof listingSourceLabels;
  latencyMs: number | undefined;
  /** How many objects are loaded. */
  loaded: number;
  /** How many objects the folder has, where that is known. */
  total: number | undefined;
  hasMore: boolean;
  isContinuous: boolean;
  /** When the local index was made, in milliseconds since 1970. */
  indexUpdatedAt: number | undefined;
}

interface ListingDescription {
  sourceLabel: string;
  /** The list shows the bucket as it is now. */
  live: boolean;
  timing: string | undefined;
  snapshot: string | undefined;
  count: string | undefined;
}

/** A listing's source, size, age and speed in words. */
export function describeListingStatus({
  source,
  latencyMs,
  loaded,
  total,
  hasMore,
  isContinuous,
  indexUpdatedAt,
  showTiming,
}: ListingStatus & { showTiming: boolean }): ListingDescription {
  return {
    sourceLabel: listingSourceLabels[source] ?? listingSourceLabels.s3,
    live: source === 's3',
    timing: showTiming ? formatRequestTiming(latencyMs) : undefined,
    snapshot:
      source === 'local-index' && indexUpdatedAt !== undefined
        ? `Snapshot from ${new Date(indexUpdatedAt).toLocaleString()}`
        : undefined,
    count: isContinuous
      ? listingCountText(loaded, total, hasMore)
      : total === undefined
        ? undefined
        : pluralizeCount(total, 'object'),
  };
}

function listingCountText(loaded: number, total: number | undefined, hasMore: boolean): string {
  // An older index can know of fewer objects than are loaded.
  const known = total !== undefined && total >= loaded ? total : undefined;
  if (known !== undefined && known > loaded) return `${formatCount(loaded)} of ${formatCount(known)} loaded`;
  if (known === undefined && hasMore) return `${formatCount(loaded)} loaded so far`;
  return pluralizeCount(known ?? loaded, 'object');
}

function formatRequestTiming(latencyMs: number | undefined): string | undefined {
  if (latencyMs === undefined || !Number.isFinite(latencyMs)) return undefined;
  const text = latencyMs >= 100 ? formatCount(Math.round(latencyMs)) : latencyMs.toFixed(1);
  return `${text} ms`;
}
