import { ask, request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** The whole configuration of a distribution, by CloudFront's own names. */
export interface DistributionConfig {
  Enabled?: boolean | undefined;
  [name: string]: unknown;
}

export interface ListedDistribution {
  Id: string;
  ARN: string;
  DomainName: string;
  /** "Deployed", or "InProgress" while a change is on its way to the visitors. */
  Status?: string | undefined;
  Enabled: boolean;
  Comment: string;
}

export interface Distribution extends Omit<ListedDistribution, 'Enabled' | 'Comment'> {
  DistributionConfig: DistributionConfig;
}

/** A distribution as it was read; the ETag names this state of it. */
export interface ReadDistribution {
  distribution: Distribution;
  eTag: string;
}

/** Tells CloudFront to ask the origin again for what these paths name. */
export interface Invalidation {
  Id: string;
  Status?: string | undefined;
  /** ISO text. */
  CreateTime?: string | undefined;
}

/** What CloudFront signs its requests to private buckets by. */
export interface OriginAccessControl {
  Id: string;
  Name: string;
  Description: string;
  SigningProtocol?: string | undefined;
  SigningBehavior?: string | undefined;
  OriginAccessControlOriginType?: string | undefined;
}

/** CloudFront distributions, and what lets them read private buckets. */
export const distributionRequests = {
  listDistributions: ask<Answer<{ distributions: ListedDistribution[] }>>(
    'cloudFront:listDistributions',
    'reads',
  ),
  /** Takes the distribution's id. */
  getDistribution: request<string, Answer<ReadDistribution>>('cloudFront:getDistribution', 'reads'),
  /** The same two, as the workbench names them. */
  zavuDeliveryListDistributions: ask<Answer<{ distributions: ListedDistribution[] }>>(
    'zavu:delivery:listDistributions',
    'reads',
  ),
  zavuDeliveryGetDistribution: request<{ distributionId: string }, Answer<ReadDistribution>>(
    'zavu:delivery:getDistribution',
    'reads',
  ),
  createDistribution: request<DistributionConfig, Answer<ReadDistribution>>(
    'cloudFront:createDistribution',
    'changes',
  ),
  /** Replaces the whole configuration, unless it is another one by now than that of the ETag: "PreconditionFailed". */
  updateDistribution: request<
    { id: string; config: DistributionConfig; eTag: string },
    Answer<ReadDistribution>
  >('cloudFront:updateDistribution', 'changes'),
  deleteDistribution: request<{ id: string; eTag: string }, Answer>(
    'cloudFront:deleteDistribution',
    'changes',
  ),
  /** The newest first. */
  listInvalidations: request<{ distributionId: string }, Answer<{ invalidations: Invalidation[] }>>(
    'cloudFront:listInvalidations',
    'reads',
  ),
  getInvalidation: request<
    { distributionId: string; invalidationId: string },
    Answer<{ invalidation: Invalidation }>
  >('cloudFront:getInvalidation', 'reads'),
  createInvalidation: request<
    { distributionId: string; paths: string[] },
    Answer<{ invalidation: Invalidation }>
  >('cloudFront:createInvalidation', 'changes'),
  listOriginAccessControls: ask<Answer<{ originAccessControls: OriginAccessControl[] }>>(
    'cloudFront:listOriginAccessControls',
    'reads',
  ),
  createOriginAccessControl: request<
    { name: string; description?: string },
    Answer<{ originAccessControl: OriginAccessControl; id: string; eTag: string }>
  >('cloudFront:createOriginAccessControl', 'changes'),
  deleteOriginAccessControl: request<{ id: string }, Answer>(
    'cloudFront:deleteOriginAccessControl',
    'changes',
  ),
};
