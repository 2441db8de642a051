import { ask, request } from '../declare.ts';
import type { Done, Failure } from '../failure.ts';

export interface CertificateSummary {
  /** The attributes of the name, joined with a comma. */
  subject: string;
  issuer: string;
  /** ISO times. */
  validFrom: string;
  validTo: string;
  /** Pairs of hexadecimal digits, joined with a colon. */
  fingerprint256: string;
  isCa: boolean;
  expired: boolean;
  notYetValid: boolean;
}

/** What a file of CA certificates holds. */
export interface CaSummary {
  certificateCount: number;
  certificates: CertificateSummary[];
  warnings: string[];
}

/** How the certificates of one compatible server are judged. */
export interface EndpointTlsSettings {
  /** A file of CA certificates that are trusted beside the usual ones. */
  caBundlePath?: string;
  allowSelfSigned?: true;
  /** The time of the last change. */
  updatedAt: string;
}

export interface ProxySettings {
  mode: 'environment' | 'manual' | 'off';
  /** The proxy's origin, in manual mode only. */
  url?: string;
  /** Hosts that are reached without the proxy, in manual mode only. */
  noProxy?: string;
}

/** The settings as the dialog shows them. */
export interface NetworkSettingsView {
  endpoints: {
    endpoint: string;
    caBundlePath?: string;
    allowSelfSigned: boolean;
    updatedAt: string;
    caSummary?: CaSummary;
    /** Why the CA bundle cannot be used any more. */
    caError?: string;
  }[];
  proxy: ProxySettings;
  /** What the environment says, without credentials. */
  environment: { httpsProxy?: string; httpProxy?: string; noProxy?: string; awsCaBundle?: string };
}

export interface EndpointTlsRequest {
  endpoint: string;
  caBundlePath?: string | null | undefined;
  allowSelfSigned?: boolean | undefined;
  /** The user has agreed to the warning about self-signed certificates. */
  acknowledgeInsecure?: boolean | undefined;
}

export interface ProxyRequest {
  mode: ProxySettings['mode'];
  url?: string | null | undefined;
  noProxy?: string | null | undefined;
}

/** The endpoint's key is its origin. Without `settings`, nothing is set for it any more. */
export interface EndpointTlsResult {
  key: string;
  settings?: EndpointTlsSettings;
  caSummary?: CaSummary;
}

/** Certificates and proxies, for each connection. */
export const networkSettingsRequests = {
  networkSettingsGet: ask<{ success: true; settings: NetworkSettingsView } | Failure>(
    'networkSettings:get',
    'reads',
  ),
  networkSettingsSetEndpointTls: request<
    EndpointTlsRequest,
    ({ success: true } & EndpointTlsResult) | Failure
  >('networkSettings:setEndpointTls', 'reads'),
  networkSettingsRemoveEndpointTls: request<{ endpoint: string }, Done>(
    'networkSettings:removeEndpointTls',
    'reads',
  ),
  networkSettingsSetProxy: request<ProxyRequest, { success: true; proxy: ProxySettings } | Failure>(
    'networkSettings:setProxy',
    'reads',
  ),
  /** Lets the user choose a CA bundle; the path comes also when the file cannot be used. */
  networkSettingsPickCaBundle: ask<
    | { success: true; path: string; summary: CaSummary }
    | { success: false; canceled: true }
    | (Failure & { path?: string })
  >('networkSettings:pickCaBundle', 'reads'),
  networkSettingsInspectCaBundle: request<{ path: string }, { success: true; summary: CaSummary } | Failure>(
    'networkSettings:inspectCaBundle',
    'reads',
  ),
};
