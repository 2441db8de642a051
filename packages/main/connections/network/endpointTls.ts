import type {
  EndpointTlsRequest,
  EndpointTlsResult,
  EndpointTlsSettings,
} from '@corvane/bridge/connections/networkSettings.ts';
import { normalizeCompatibleEndpoint } from '../compatible/endpoint.ts';
import { loadCaBundleFile } from './caBundle.ts';
import { isAwsOwnedHost } from './hosts.ts';

/** What an endpoint's settings are kept under: its origin. The message of a refusal is for the user. */
export function endpointSettingsKey(endpoint: unknown): string {
  return new URL(normalizeCompatibleEndpoint(endpoint).endpoint).origin.toLowerCase();
}

/** Absolute on this or another system. */
export function isAbsolutePath(path: string): boolean {
  return /^(\/|[a-z]:[\\/]|\\\\)/i.test(path);
}

/** Checks what the user wants to have set for an endpoint. The message of a refusal is for the user. */
export function checkEndpointTls(input: EndpointTlsRequest): EndpointTlsResult {
  if (typeof input.endpoint !== 'string') throw new Error('An endpoint URL is required.');
  const key = endpointSettingsKey(input.endpoint);
  const { hostname, protocol } = new URL(key);
  const caBundlePath = input.caBundlePath?.trim();
  const allowSelfSigned = input.allowSelfSigned === true;
  if (!caBundlePath && !allowSelfSigned) return { key };

  if (isAwsOwnedHost(hostname)) {
    throw new Error(
      'Per-connection TLS overrides are for S3-compatible endpoints. For AWS, use AWS_CA_BUNDLE or ca_bundle in ~/.aws/config.',
    );
  }
  if (allowSelfSigned && input.acknowledgeInsecure !== true) {
    throw new Error('Confirm the insecure-certificate warning before allowing self-signed certificates.');
  }
  if (allowSelfSigned && protocol !== 'https:') {
    throw new Error('Self-signed certificate settings apply only to HTTPS endpoints.');
  }
  const settings: EndpointTlsSettings = { updatedAt: new Date().toISOString() };
  if (allowSelfSigned) settings.allowSelfSigned = true;
  if (!caBundlePath) return { key, settings };

  if (!isAbsolutePath(caBundlePath)) throw new Error('Use an absolute path for the CA bundle.');
  const { summary } = loadCaBundleFile(caBundlePath);
  return { key, settings: { caBundlePath, ...settings }, caSummary: summary };
}
