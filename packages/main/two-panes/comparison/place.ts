import { numberWithin } from '../../requests/inputs.ts';

export interface Place {
  bucket: string;
  /** Empty for the whole bucket; otherwise it ends in "/". */
  prefix: string;
}

/** The place that the window names. */
export function placeIn(bucket: string, prefix?: string): Place {
  return { bucket: bucket.trim(), prefix: normalizeComparePrefix(prefix) };
}

/** A "/" at the start is part of the keys: without it, it would be another place. */
function normalizeComparePrefix(prefix = ''): string {
  return prefix === '' || prefix.endsWith('/') ? prefix : `${prefix}/`;
}

const within = numberWithin(1, 100_000, Math.trunc);

/** How many objects or files of one side are looked at. */
export const limitOf = (maxObjects: unknown) => within(maxObjects, 10_000);
