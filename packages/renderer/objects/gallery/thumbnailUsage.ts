interface ThumbnailAmounts {
  readonly thumbnails: number;
  readonly requests: number;
  readonly bytes: number;
}

/** What the thumbnails of a folder's view have taken so far. Each change makes a new record. */
export interface ThumbnailUsage extends ThumbnailAmounts {
  readonly byStorageClass: Readonly<Record<string, ThumbnailAmounts>>;
}

const nothing: ThumbnailAmounts = { thumbnails: 0, requests: 0, bytes: 0 };
export const EMPTY_THUMBNAIL_USAGE: ThumbnailUsage = Object.freeze({
  ...nothing,
  byStorageClass: Object.freeze({}),
});

/** The usage with more of one storage class. */
export function addThumbnailUsage(
  usage: ThumbnailUsage,
  storageClass: string | undefined,
  more: ThumbnailAmounts,
): ThumbnailUsage {
  const name = storageClass?.toUpperCase() || 'STANDARD';
  const { byStorageClass } = usage;
  const before = Object.hasOwn(byStorageClass, name) ? byStorageClass[name] : undefined;
  return {
    ...add(usage, more),
    byStorageClass: { ...byStorageClass, [name]: add(before ?? nothing, more) },
  };
}

function add(one: ThumbnailAmounts, other: ThumbnailAmounts): ThumbnailAmounts {
  return {
    thumbnails: one.thumbnails + other.thumbnails,
    requests: one.requests + other.requests,
    bytes: one.bytes + other.bytes,
  };
}
