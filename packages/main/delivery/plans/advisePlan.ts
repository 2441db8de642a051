/*
 * Weighs a distribution's monthly traffic and the features its configuration uses against a table
 * of flat-rate plans. Each plan gets the share of its allowances that the traffic would take and a
 * list of caveats, and the first plan without an obstacle is recommended. A pay-as-you-go estimate
 * is made from the same traffic, and a closing sentence compares the two. Nothing is fetched here:
 * the advice rests on the two arguments and the figures in the code.
 */
import type { DistributionConfig } from '@aws-sdk/client-cloudfront';
import type {
  ComparedPlan,
  DistributionUsage,
  PayAsYouGo,
  PlanAdvice,
} from '@corvane/bridge/delivery/plans.ts';
import { payAsYouGo } from './payAsYouGo.ts';

const million = 1_000_000;
const pages = 'https://aws.amazon.com/cloudfront/pricing/';
const sources = { plans: pages, payAsYouGo: `${pages}pay-as-you-go/`, fetchedAt: '2027-01-02' };

/**
 * These sentences are also keys: a plan's `lacks` and the result of usedFeatures hold the same
 * constants, so `includes` can match them, and a match is shown to the user as it is.
 */
const logging = 'Standard logging is on, which this plan lacks.';
const vpcOrigins = 'A VPC origin is used, which this plan lacks.';
const failover = 'Origin failover is used, which this plan lacks.';

/** The cheapest first. */
const plans = [
  { id: 'free', name: 'Free', usd: 0, requests: million, gb: 100, lacks: [logging, vpcOrigins, failover] },
  { id: 'pro', name: 'Pro', usd: 15, requests: 10 * million, gb: 50 * 1024, lacks: [vpcOrigins, failover] },
  { id: 'business', name: 'Business', usd: 200, requests: 125 * million, gb: 50 * 1024, lacks: [failover] },
  { id: 'premium', name: 'Premium', usd: 1000, requests: 500 * million, gb: 50 * 1024, lacks: [] },
];

const assumptions = [
  'The month is the last 30 whole days in UTC, and a TB is 1,024 GB.',
  'Pay-as-you-go rates are those for visitors in North America; other places can cost more.',
  'Every request is priced as an HTTPS request.',
  'The lower estimate gives this distribution all of the 1 TB and 10 million requests that the account has free every month; other distributions share them.',
  'Taxes, discounts, and paid features such as functions, invalidations and the firewall are not part of the estimate.',
];

/** Compares what a distribution needs with the flat-rate plans, and with what it costs without one. */
export function advisePlan(usage: DistributionUsage, config: DistributionConfig): PlanAdvice {
  const used = usedFeatures(config);
  // A utilization of 1 is the whole allowance and still fits: 40 million requests are 4 for Pro
  // and 0.32 for Business.
  const compared = plans.map(({ id, name, usd, requests, gb, lacks }): ComparedPlan => {
    const requestUtilization = usage.monthlyRequests / requests;
    const transferUtilization = usage.monthlyTransferGb / gb;
    return {
      id,
      name,
      monthlyUsd: usd,
      requestAllowance: requests,
      transferAllowanceGb: gb,
      requestUtilization,
      transferUtilization,
      fitsUsage: requestUtilization <= 1 && transferUtilization <= 1,
      caveats: used.filter((feature) => lacks.includes(feature)),
    };
  });
  // `find` stops at the first match, so this is the cheapest only as long as the table stays
  // sorted by price.
  const recommended = compared.find(({ fitsUsage, caveats }) => fitsUsage && !caveats.length);
  const estimate = payAsYouGo(usage.monthlyRequests, usage.monthlyTransferGb);
  return {
    usage,
    payAsYouGo: estimate,
    plans: compared,
    recommendedPlanId: recommended?.id,
    summary: summaryOf(recommended, estimate),
    assumptions,
    sources,
  };
}

function usedFeatures({ Logging, Origins, OriginGroups }: DistributionConfig): string[] {
  return [
    ...(Logging?.Enabled ? [logging] : []),
    ...(Origins?.Items?.some(({ VpcOriginConfig }) => VpcOriginConfig) ? [vpcOrigins] : []),
    ...(OriginGroups?.Items?.length ? [failover] : []),
  ];
}

function summaryOf(plan: ComparedPlan | undefined, estimate: PayAsYouGo): string {
  if (!plan) return 'No flat-rate plan covers this traffic with all that the distribution uses.';
  const fits = `${plan.name} is the cheapest plan that covers this traffic and all that the distribution uses.`;
  // The plan's price falls below, above or between the two estimates. With 200 GB and 5 million
  // requests, Pro costs 15 USD, against 22 as it goes and 0 within the free allowance, which gives
  // the last sentence.
  if (plan.monthlyUsd <= estimate.totalWithAlwaysFreeUsd) return fits;
  return plan.monthlyUsd > estimate.totalUsd
    ? `${fits} Pay-as-you-go is estimated to cost less.`
    : `${fits} Pay-as-you-go costs less only while the account's free allowance is left for this distribution.`;
}
