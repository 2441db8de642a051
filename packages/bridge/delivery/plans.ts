import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** What visitors have fetched through a distribution. A GB has 2^30 bytes. */
export interface DistributionUsage {
  requests: number;
  bytesDownloaded: number;
  windowDays: number;
  /** On how many of these days there was any traffic. */
  daysWithData: number;
  /** For a month of 30 days. */
  monthlyRequests: number;
  monthlyTransferGb: number;
}

/** In USD for a month. */
export interface PayAsYouGo {
  transferUsd: number;
  requestsUsd: number;
  totalUsd: number;
  /** When this distribution gets all that the account has free every month. */
  totalWithAlwaysFreeUsd: number;
}

/** A flat-rate plan beside what a distribution needs. */
export interface ComparedPlan {
  id: string;
  name: string;
  monthlyUsd: number;
  requestAllowance: number;
  transferAllowanceGb: number;
  /** The share of the allowance that is used; 1 is all of it. */
  requestUtilization: number;
  transferUtilization: number;
  fitsUsage: boolean;
  /** What the distribution uses and the plan lacks. */
  caveats: string[];
}

export interface PlanAdvice {
  usage: DistributionUsage;
  payAsYouGo: PayAsYouGo;
  /** The cheapest first. */
  plans: ComparedPlan[];
  recommendedPlanId?: string | undefined;
  summary: string;
  assumptions: string[];
  /** Where the prices stand, and the day on which they were taken from there. */
  sources: { plans: string; payAsYouGo: string; fetchedAt: string };
}

export interface PlanAnalysis {
  distributionId: string;
  /** Midnights in UTC, as ISO texts. */
  window: { start: string; end: string };
  daily: { day: string; requests: number; bytes: number }[];
  advice: PlanAdvice;
}

/** What a distribution would cost by CloudFront's plans. */
export const planRequests = {
  cloudFrontPlanAdvisor: request<{ distributionId: string }, Answer<PlanAnalysis>>(
    'cloudFrontInsights:planAdvisor',
    'reads',
  ),
};
