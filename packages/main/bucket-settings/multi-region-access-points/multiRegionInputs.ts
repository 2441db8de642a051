/*
 * Checks what the window sends about Multi-Region Access Points and turns it into the shapes the
 * S3 Control SDK takes. The two validators trim texts, leave out optional fields that are empty,
 * and throw through requireInput at the first fault, so a caller gets either a complete result or
 * none. classifyMrapRouting names the mode of a set of routes, whether read from AWS or just
 * validated.
 */
import type { MultiRegionAccessPointRoute, Region } from '@aws-sdk/client-s3-control';
import type {
  BucketOfMultiRegion,
  MultiRegionRoute,
  MultiRegionRouting,
} from '@corvane/bridge/bucket-settings/multiRegionAccessPoints.ts';
import { requireInput, trimmed } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';

/**
 * One character at each end and 1 to 48 between them make 3 to 50. A hyphen may not stand first or
 * last.
 */
export const MRAP_NAME = /^[a-z0-9][a-z0-9-]{1,48}[a-z0-9]$/;

/** Checks what the window wants to have made, and answers it in the words of AWS. */
export function validateMrapCreateInput(wanted: { name: string; buckets: readonly BucketOfMultiRegion[] }): {
  Name: string;
  Regions: Region[];
} {
  const Name = trimmed(wanted.name);
  requireInput(
    MRAP_NAME.test(Name),
    'Multi-Region Access Point name must be 3–50 lowercase letters, numbers, or hyphens',
    'Error',
  );
  const { buckets } = wanted;
  requireInput(isMany(buckets), 'Choose between 2 and 17 buckets in distinct AWS Regions', 'Error');
  const Regions: Region[] = [];
  for (const each of buckets) {
    // A bucket may come as a bare name or as a record with an account. Both are brought to one
    // shape here.
    const { bucket, bucketAccountId } = isRecord(each) ? each : { bucket: each };
    const [Bucket, BucketAccountId] = [trimmed(bucket), trimmed(bucketAccountId)];
    const isName = /^[a-z0-9][a-z0-9.-]{1,61}[a-z0-9]$/.test(Bucket);
    requireInput(isName, `Invalid bucket name: ${Bucket || '(empty)'}`, 'Error');
    // Compared after trimming, so art and art with blanks around it count as the same bucket.
    requireInput(!Regions.some((other) => other.Bucket === Bucket), `Duplicate bucket: ${Bucket}`, 'Error');
    // An empty account is allowed and then left out below. Otherwise it must be exactly 12 digits.
    const isAccount = /^(\d{12})?$/.test(BucketAccountId);
    requireInput(isAccount, `Invalid bucket account ID for ${Bucket}`, 'Error');
    Regions.push({ Bucket, ...(BucketAccountId && { BucketAccountId }) });
  }
  return { Name, Regions };
}

/** Checks where requests are to go, and answers it in the words of AWS. */
export function validateMrapRoutes(routes: readonly MultiRegionRoute[]): MultiRegionAccessPointRoute[] {
  requireInput(isMany(routes), 'A route update requires 2–17 routes', 'Error');
  const updates = routes.map((route) => {
    // Something that is no record becomes an empty one, and is then refused for having neither
    // bucket nor Region.
    const { bucket, region, trafficDialPercentage } = isRecord(route) ? route : {};
    const [Bucket, Region] = [trimmed(bucket), trimmed(region)];
    requireInput(Bucket || Region, 'Every route requires a bucket or Region', 'Error');
    // The dial may come as a text: '100' becomes 100. Undefined becomes NaN, which equals neither
    // value and is refused.
    const TrafficDialPercentage = Number(trafficDialPercentage);
    const isDial = TrafficDialPercentage === 0 || TrafficDialPercentage === 100;
    requireInput(isDial, 'Traffic dial percentage must be 0 (passive) or 100 (active)', 'Error');
    return { ...(Bucket && { Bucket }), ...(Region && { Region }), TrafficDialPercentage };
  });
  // Needs the whole list, so it comes after the loop. With each dial at 0, no bucket would be left
  // to take requests.
  const isAnyActive = updates.some(({ TrafficDialPercentage }) => TrafficDialPercentage === 100);
  requireInput(isAnyActive, 'At least one route must remain active', 'Error');
  return updates;
}

export function classifyMrapRouting(
  routes: readonly Pick<MultiRegionAccessPointRoute, 'TrafficDialPercentage'>[],
): MultiRegionRouting {
  // Dials of 100 and 0 give one active of two, ACTIVE_PASSIVE. Dials of 100, 100 and 0 give two of
  // three, MULTI_ACTIVE.
  const active = routes.filter(({ TrafficDialPercentage }) => TrafficDialPercentage === 100).length;
  if (active === routes.length) return 'ACTIVE_ACTIVE';
  return active === 1 ? 'ACTIVE_PASSIVE' : 'MULTI_ACTIVE';
}

/** AWS has as many Regions for them. */
function isMany(list: unknown): boolean {
  return Array.isArray(list) && list.length >= 2 && list.length <= 17;
}
