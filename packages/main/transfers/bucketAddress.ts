import type { EndpointV2, HttpRequest } from '@smithy/types';

/** Where and how the SDK sends to a bucket. */
export interface BucketAddress {
  /** A request as the SDK has built it, without what belongs to one object, and not signed. */
  request: HttpRequest;
  pathPrefix: string;
  signing: { signingRegion: string; signingService: string };
}

/** The headers that every object of a bucket is asked with. */
const commonHeaders = [
  'host',
  'user-agent',
  'x-amz-checksum-mode',
  'x-amz-expected-bucket-owner',
  'x-amz-request-payer',
  'x-amz-user-agent',
];

/** The address of a bucket; none where it wants another signature, such as one of S3 Express. */
export function addressOf(
  request: HttpRequest,
  key: string,
  endpoint: EndpointV2 | undefined,
): BucketAddress | undefined {
  const [scheme] = (endpoint?.properties?.authSchemes ?? []) as unknown as Record<string, string>[];
  const suffix = encodeKey(key);
  if (scheme?.name !== 'sigv4' || !scheme.signingRegion || !request.path.endsWith(suffix)) return undefined;
  const headers = Object.entries(request.headers).filter(([name]) => commonHeaders.includes(name));
  return {
    request: { ...request, headers: Object.fromEntries(headers) },
    pathPrefix: request.path.slice(0, -suffix.length),
    signing: { signingRegion: scheme.signingRegion, signingService: scheme.signingName ?? 's3' },
  };
}

/** The path of an object there. */
export function pathOf({ pathPrefix }: BucketAddress, key: string): string {
  return pathPrefix + encodeKey(key);
}

/** Encodes a key as the SDK does. */
function encodeKey(key: string): string {
  return key
    .split('/')
    .map((part) =>
      encodeURIComponent(part).replace(
        /[!'()*]/g,
        (sign) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`,
      ),
    )
    .join('/');
}
