/*
 * Checks the input, lists both places at the same time, pairs the objects by relative key and sums
 * up the result. Both sides share one limit, and if either listing stops there, `safeToApply` is
 * false: an object that seems absent may merely not have been listed.
 */
import type { PrefixComparison, PrefixPair } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { holdCredentials } from '../../connections/index.ts';
import { isFilled, requireInput } from '../../requests/inputs.ts';
import type { TwoPaneServices } from '../twoPaneServices.ts';
import { comparePrefixObjects } from './comparePrefixObjects.ts';
import { countBy } from './countBy.ts';
import { listPlace } from './listPlace.ts';
import { limitOf, type Place, placeIn } from './place.ts';

/** Compares two places of buckets by their listings, and changes nothing. */
export async function comparePrefixes(
  services: Pick<TwoPaneServices, 'clients' | 'identity'>,
  { leftBucket, leftPrefix, rightBucket, rightPrefix, maxObjects }: PrefixPair,
): Promise<PrefixComparison> {
  const client = holdCredentials(services);
  requireInput(isFilled(leftBucket) && isFilled(rightBucket), 'Both buckets are required');
  const left = placeIn(leftBucket, leftPrefix);
  const right = placeIn(rightBucket, rightPrefix);
  // Only the very same place is refused. Places inside one another, such as "a/" and "a/b/" in one
  // bucket, can be compared.
  requireInput(
    left.bucket !== right.bucket || left.prefix !== right.prefix,
    'Choose two different bucket locations to compare',
  );
  const limit = limitOf(maxObjects);
  // An object whose key is the prefix itself would have an empty relative key, so it is left out.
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
