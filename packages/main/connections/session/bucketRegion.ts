import { isRedirect } from '../../errors/awsErrors.ts';

/** The places of an error where S3 and its client name a bucket's Region. */
interface RegionHints {
  name?: unknown;
  Region?: unknown;
  region?: unknown;
  BucketRegion?: unknown;
  bucketRegion?: unknown;
  Endpoint?: unknown;
  $response?: Response | null;
  response?: Response | null;
  $metadata?: { region?: unknown } | null;
}

interface Response {
  headers?: Record<string, unknown> | null;
}

/** The Region that a bucket really lives in, as far as the error of a request to it tells. */
export function getBucketRegionFromError(error: unknown): string | undefined {
  if (typeof error !== 'object' || error === null) return undefined;
  const hints: RegionHints = error;
  const found = findRegion(hints);
  if (found) {
    console.debug(`[getBucketRegionFromError] Region found in the error's ${found.place}.`);
    return found.region;
  }
  if (isRedirect(error)) {
    // Only the name: the error itself carries the request, and this runs for every failed one.
    console.warn(
      `[getBucketRegionFromError] Could not determine region from PermanentRedirect error (${hints.name}).`,
    );
  }
  return undefined;
}

function findRegion(hints: RegionHints): { region: string; place: string } | undefined {
  const places: [place: string, value: unknown][] = [
    ['Region field', hints.Region ?? hints.region ?? hints.BucketRegion ?? hints.bucketRegion],
    ['response header', (hints.$response ?? hints.response)?.headers?.['x-amz-bucket-region']],
    ['endpoint', regionOfHost(hints.Endpoint)],
    ['metadata', hints.$metadata?.region],
  ];
  for (const [place, value] of places) {
    const region = typeof value === 'string' && value.trim();
    if (region) return { region, place };
  }
  return undefined;
}

/** The Region in an address such as `photos.s3.eu-west-1.amazonaws.com`, or `s3-eu-west-1` in older ones. */
function regionOfHost(host: unknown): string | undefined {
  if (typeof host !== 'string') return undefined;
  return /(?:^|[./])s3[.-]([a-z0-9-]+)\.amazonaws\.com/i.exec(host)?.[1];
}
