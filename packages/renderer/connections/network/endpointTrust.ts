import type { CaSummary, NetworkSettingsView } from '@corvane/bridge/connections/networkSettings.ts';

/** How a form says that the certificates of one endpoint are judged. */
export interface EndpointTrust {
  /** A file of CA certificates that are trusted beside the usual ones. */
  caPath: string;
  caSummary: CaSummary | undefined;
  caError: string;
  allowSelfSigned: boolean;
  /** The user has agreed to the warning about self-signed certificates. */
  acknowledged: boolean;
}

/** The usual certificates only. */
export const usualTrust: EndpointTrust = {
  caPath: '',
  caSummary: undefined,
  caError: '',
  allowSelfSigned: false,
  acknowledged: false,
};

/** The settings that are kept for the endpoint, however it is written. */
export function trustOf(endpoint: string, settings: NetworkSettingsView | undefined): EndpointTrust {
  const key = endpointKey(endpoint);
  const kept = settings?.endpoints.find((one) => one.endpoint === key);
  if (!kept) return usualTrust;
  const { caBundlePath = '', caSummary, caError = '', allowSelfSigned } = kept;
  return { caPath: caBundlePath, caSummary, caError, allowSelfSigned, acknowledged: allowSelfSigned };
}

/** What settings are kept under: the endpoint's origin. */
export function endpointKey(endpoint: string): string | undefined {
  return URL.parse(endpoint.trim())?.origin;
}

/** What the main process is asked to set for the endpoint. */
export function endpointTlsRequest(endpoint: string, trust: EndpointTrust) {
  return {
    endpoint,
    caBundlePath: trust.caPath.trim() || null,
    allowSelfSigned: trust.allowSelfSigned,
    acknowledgeInsecure: trust.allowSelfSigned && trust.acknowledged,
  };
}
