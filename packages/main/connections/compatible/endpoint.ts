import type { EndpointConfig } from '@corvane/bridge/connections/compatibleEndpoints.ts';

/** The one path an endpoint may carry: Supabase Storage answers S3 requests below it. */
export const SUPABASE_S3_PATH = '/storage/v1/s3';

const loopbackHosts = ['localhost', '127.0.0.1', '::1'];

/** Whether a URL's host name is this machine. */
export function isLoopbackHost(host: string): boolean {
  return loopbackHosts.includes(host.toLowerCase().replace(/^\[(.*)\]$/, '$1'));
}

/** Checks an endpoint and reduces it to its origin. The message of a refusal is meant for the user. */
export function normalizeCompatibleEndpoint(value: unknown, forcePathStyle = true): EndpointConfig {
  const url = URL.parse(String(value ?? '').trim());
  if (!url) throw new Error('Endpoint must be a valid absolute URL');
  if (!['http:', 'https:'].includes(url.protocol)) throw new Error('Endpoint must use HTTP or HTTPS');
  if (url.username || url.password) throw new Error('Do not embed credentials in the endpoint URL');
  if (url.search || url.hash) throw new Error('Endpoint cannot include a query string or fragment');
  const path = withoutTrailingSlash(url.pathname);
  if (path !== '' && path !== SUPABASE_S3_PATH) throw new Error('Endpoint must be an origin without a path');
  if (url.protocol === 'http:' && !isLoopbackHost(url.hostname)) {
    throw new Error('HTTPS is required except for a local loopback endpoint');
  }
  return { endpoint: url.origin + path, forcePathStyle: Boolean(forcePathStyle) };
}

/** A URL's path without the one slash at its end. */
export function withoutTrailingSlash(path: string): string {
  return path.replace(/\/$/, '');
}

/** The signing Region in lower case, or a refusal whose message is meant for the user. */
export function normalizeCompatibleRegion(value: unknown): string {
  const region = String(value ?? '')
    .trim()
    .toLowerCase();
  if (!/^[a-z0-9](?:[a-z0-9._-]{0,61}[a-z0-9])?$/.test(region)) {
    throw new Error(
      'Signing Region may contain only letters, numbers, dots, underscores, and hyphens (63 characters maximum)',
    );
  }
  return region;
}

/** A word such as ACCOUNT_ID that was left standing in an endpoint copied from documentation. */
export function unresolvedEndpointPlaceholder(value: string): string | null {
  return /(?<=^|[.:/])[A-Z][A-Z0-9_]{2,}(?=[.:/]|$)/.exec(value)?.[0] ?? null;
}
