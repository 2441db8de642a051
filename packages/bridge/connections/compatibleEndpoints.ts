import { request } from '../declare.ts';
import type { Failure } from '../failure.ts';

/** Where a compatible server is reached. */
export interface EndpointConfig {
  /** Scheme, host and any port that is not the scheme's own; for Supabase Storage also its fixed path. */
  endpoint: string;
  /** The bucket stands in the path instead of the host name. */
  forcePathStyle: boolean;
}

/** The features that a provider's own documentation tells about. */
export const PROVIDER_CAPABILITIES = [
  'versioning',
  'objectLock',
  'lifecycle',
  'cors',
  'bucketPolicy',
  'acl',
  'tagging',
  'website',
  'storageClasses',
  'presignedUrls',
  'multipart',
  'flexibleChecksums',
] as const;

/** The features that no compatible server has. */
export const AWS_ONLY_CAPABILITIES = [
  'notifications',
  'replication',
  'inventory',
  'metrics',
  'costs',
  'iamPolicy',
  'publicAccessBlock',
] as const;

export type ProviderCapability = (typeof PROVIDER_CAPABILITIES)[number];
export type AwsOnlyCapability = (typeof AWS_ONLY_CAPABILITIES)[number];

export type CapabilityStatus = 'supported' | 'partial' | 'unsupported' | 'unknown';

export interface ProviderCapabilityStatus {
  status: CapabilityStatus;
  /** What the provider adds to it, or why it is so. */
  note?: string;
}

/** What is known of the provider behind an endpoint. */
export interface CompatibleProfile {
  id: string;
  label: string;
  kind: 'hosted' | 'self-hosted' | 'custom';
  documentationUrl: string;
  sources: string[];
  /** Whether the provider was recognised by its endpoint, chosen by the user, or is unknown. */
  confidence: 'detected' | 'selected' | 'custom';
  guidance: string[];
  limitations: string[];
  capabilities: Record<ProviderCapability | AwsOnlyCapability, ProviderCapabilityStatus>;
  checksumPolicy: ChecksumPolicy;
}

export interface ChecksumPolicy {
  readonly requestChecksumCalculation: 'WHEN_REQUIRED';
  readonly responseChecksumValidation: 'WHEN_REQUIRED';
  readonly legacyContentMd5: boolean;
}

export interface CompatiblePresetResult extends EndpointConfig {
  region: string;
  label: string;
  provider: string;
}

export type EndpointAnalysis =
  | {
      success: true;
      endpoint: EndpointConfig;
      region: string;
      placeholder: string | null;
      profile: CompatibleProfile;
    }
  | Failure;

/** Finding out about a compatible server before anything is sent to it. */
export const compatibleEndpointRequests = {
  compatibleEndpointAnalyze: request<
    { endpointUrl?: string; forcePathStyle?: boolean; region?: string; provider?: string },
    EndpointAnalysis
  >('compatibleEndpoint:analyze', 'reads'),
  compatibleEndpointBuildPreset: request<
    { provider: string; value?: string; region?: string },
    ({ success: true } & CompatiblePresetResult) | Failure
  >('compatibleEndpoint:buildPreset', 'reads'),
};
