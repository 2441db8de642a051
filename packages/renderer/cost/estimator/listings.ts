/*
 * Prices operations that mostly send LIST requests. The global search uses the rate of the
 * request's own Region, while the cost scan and the folder comparison may span several Regions and
 * so take the highest rate that highestPutRate finds. The amounts are upper limits, given as
 * maximumUsd and not as amountUsd.
 */
import { CLOUDWATCH_METRICS_USD_PER_1000 } from '../priceList.ts';
import { type CostRules, nameOf, usageDependent } from './estimate.ts';
import { type HighestPutRate, highestPutRate } from './highestPutRate.ts';
import { finiteNonNegative } from './numbers.ts';

const label = 'S3 LIST requests';

export const listingCosts = {
  's3-global-search': ({ usage, region, rates }) => {
    // Rates are checked before the count, because the text for an unknown count quotes the rate.
    if (!rates) return [usageDependent(label, `No verified request rate is bundled for ${nameOf(region)}.`)];
    const count = finiteNonNegative(usage.requestCount);
    // Compared with undefined so that a count of 0 still gets a priced line of $0.
    if (count === undefined)
      return [
        usageDependent(
          label,
          `Regional LIST-category rate is $${rates.put1000.toFixed(4)} per 1,000 requests; the bucket count is not known until the search starts.`,
        ),
      ];
    return [
      {
        label,
        maximumUsd: (count / 1000) * rates.put1000,
        cadence: 'one-time',
        explanation: `Up to ${count.toLocaleString()} estimated LIST-category requests at the bundled ${region} rate. Accounts with more buckets can require more requests.`,
      },
    ];
  },
  's3-cost-scan': ({ usage }) => {
    // A missing or invalid count is priced as 0 here, unlike in the global search, which then
    // gives no amount.
    const count = finiteNonNegative(usage.requestCount) ?? 0;
    const metrics = finiteNonNegative(usage.cloudWatchMetrics) ?? 0;
    // Whole pages, at least one: 2.7 becomes 2, and 0 becomes 1. With 500 metrics on 3 pages,
    // 1,500 metrics are billed, so the maximum is 1.5 × the price per 1,000.
    const pages = Math.max(1, Math.floor(finiteNonNegative(usage.cloudWatchMetricPages) ?? 1));
    const rate = highestPutRate(usage.scanRegions);
    // The wording must follow fromScanRegions: one Region without a known rate is enough to make
    // the comparison cover all bundled Regions.
    const among = rate.fromScanRegions
      ? "among the scanned buckets' regions"
      : 'of any region, because the scan reads buckets in every region';
    return [
      {
        label,
        maximumUsd: (count / 1000) * rate.put1000,
        cadence: 'one-time',
        explanation: `Up to ${count.toLocaleString()} requests (a hard cap) at ${textOf(rate)} ${among}.`,
      },
      {
        label: 'CloudWatch GetMetricData metrics',
        maximumUsd: ((metrics * pages) / 1000) * CLOUDWATCH_METRICS_USD_PER_1000,
        cadence: 'one-time',
        explanation: `Up to ${metrics.toLocaleString()} metrics requested, on up to ${pages} page${pages === 1 ? '' : 's'} of results (each page bills its metrics again), at $${CLOUDWATCH_METRICS_USD_PER_1000.toFixed(2)} per 1,000 (GetMetricData has no free tier; US East rate, some Regions charge slightly more).`,
      },
    ];
  },
  's3-folder-compare': ({ usage }) => {
    const count = finiteNonNegative(usage.requestCount) ?? 0;
    // With 4,000 requests the maximum is 4 × the highest put1000.
    const rate = highestPutRate(usage.scanRegions);
    const among = rate.fromScanRegions ? "among the compared buckets' regions" : 'of any region';
    return [
      {
        label,
        maximumUsd: (count / 1000) * rate.put1000,
        cadence: 'one-time',
        explanation: `Up to ${count.toLocaleString()} LIST requests (1,000 keys per page) at ${textOf(rate)} ${among}.`,
      },
    ];
  },
} satisfies CostRules;

function textOf({ put1000, region }: HighestPutRate): string {
  return `$${put1000.toFixed(4)} per 1,000 (${region}), the highest bundled regional rate`;
}
