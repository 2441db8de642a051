import type { PrefixComparison, PrefixPair } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { holdCredentials } from '../../connections/index.ts';
import { isFilled, requireInput } from '../../inputs.ts';
import { comparePrefixObjects } from './comparePrefixObjects.ts';
import type { ComparisonServices } from './comparisonServices.ts';
import { countBy } from './countBy.ts';
import { limitOf } from './limitOf.ts';
import { listPlace, normalizeComparePrefix, type Place } from './listPlace.ts';

/** Compares two places of buckets by their listings, and changes nothing. */
export async function comparePrefixes(
  services: ComparisonServices,
  { leftBucket, leftPrefix, rightBucket, rightPrefix, maxObjects }: PrefixPair,
): Promise<PrefixComparison> {
  const client = holdCredentials(services);
  requireInput(isFilled(leftBucket) && isFilled(rightBucket), 'Both buckets are required');
  const left = { bucket: leftBucket.trim(), prefix: normalizeComparePrefix(leftPrefix) };
  const right = { bucket: rightBucket.trim(), prefix: normalizeComparePrefix(rightPrefix) };
  requireInput(
    left.bucket !== right.bucket || left.prefix !== right.prefix,
    'Choose two different bucket locations to compare',
  );
  const limit = limitOf(maxObjects);
  const list = (place: Place) => listPlace(client, place, limit, (key) => key !== place.prefix);
  const [lefts, rights] = await Promise.all([list(left), list(right)]);
  const rows = comparePrefixObjects(lefts.objects, rights.objects, left.prefix, right.prefix);
  const describe = ({ bucket }: Place, { objects, pages, truncated }: typeof lefts) => ({
    count: objects.length,
    region: services.clients.regionOf(bucket),
    pages,
    truncated,
  });
  return {
    rows,
    counts: countBy(rows.map(({ status }) => status)),
    left: describe(left, lefts),
    right: describe(right, rights),
    safeToApply: !lefts.truncated && !rights.truncated,
    comparedAt: new Date().toISOString(),
  };
}
