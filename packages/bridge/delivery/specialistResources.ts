import { ask, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

/** How long CloudFront keeps what it has fetched, and by what it tells two requests apart. */
export interface CachePolicy {
  Name?: string;
  /** In seconds, as the two others. */
  MinTTL?: number;
  DefaultTTL?: number;
  MaxTTL?: number;
  ParametersInCacheKeyAndForwardedToOrigin?: {
    CookiesConfig?: { CookieBehavior?: string };
    HeadersConfig?: { Headers?: { Items?: string[] } };
    QueryStringsConfig?: { QueryStringBehavior?: string };
  };
}

/** What distributions share, by CloudFront's own names. */
export interface SpecialistLists {
  cachePolicies: { CachePolicy?: { Id?: string; CachePolicyConfig?: CachePolicy } }[];
  originRequestPolicies: {
    OriginRequestPolicy?: { Id?: string; OriginRequestPolicyConfig?: { Name?: string } };
  }[];
  responseHeadersPolicies: {
    ResponseHeadersPolicy?: { Id?: string; ResponseHeadersPolicyConfig?: { Name?: string } };
  }[];
  realtimeLogConfigs: { ARN?: string; Name?: string }[];
  fieldLevelEncryptionConfigs: { Id?: string; Comment?: string }[];
  continuousDeploymentPolicies: { ContinuousDeploymentPolicy?: { Id?: string } }[];
}

/** A kind of resource that could not be listed, and the right that this takes. */
export interface UnavailableResources {
  category: keyof SpecialistLists;
  label: string;
  action: string;
  code: string;
  error: string;
}

export type SpecialistResourceType =
  | 'cache-policy'
  | 'origin-request-policy'
  | 'response-headers-policy'
  | 'realtime-log'
  | 'field-encryption'
  | 'continuous-deployment';

/** What specialists attach to distributions, and the way of a tested distribution into production. */
export const specialistRequests = {
  /** Lists each kind that can be listed, and fails when none can. */
  listCloudFrontSpecialistResources: ask<
    | ({ success: true; unavailable: UnavailableResources[] } & Partial<SpecialistLists>)
    | (CodedFailure & { unavailable?: UnavailableResources[] })
  >('cloudFront:listSpecialistResources', 'reads'),
  createCloudFrontSpecialistResource: request<
    { type: SpecialistResourceType; config: unknown; confirm: boolean },
    Answer<{ resource: unknown; eTag: string | undefined }>
  >('cloudFront:createSpecialistResource', 'changes'),
  promoteCloudFrontStagingDistribution: request<
    { primaryDistributionId: string; stagingDistributionId: string; confirm: boolean },
    Answer<{ distribution: unknown; eTag: string }>
  >('cloudFront:promoteStagingDistribution', 'changes'),
};
