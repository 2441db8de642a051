/*
 * Reports log prefixes that no rule expires, with the best amount the evidence allows. Sources are
 * grouped by prefix, and each prefix is priced from the inventory index if that lists it.
 * Otherwise, if it is the only one, the growth of the whole bucket in CloudWatch serves as an
 * estimate. Failing both, the amount is null and the cost of the whole bucket, where known, is
 * given as a ceiling.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import { getPricePerGB } from '../../cost/index.ts';
import {
  type BucketLeakInput,
  keepsVersions,
  type LogSource,
  type OldLogs,
  readable,
  type StorageEvidence,
} from '../rules/evidence.ts';
import { GIB, isStandard, monthlyAggregateUsd } from '../rules/prices.ts';
import { hasCurrentExpiration, isUncovered } from '../rules/ruleCoverage.ts';
import { formatBytesShort, usd } from '../rules/texts.ts';
import { severityFor } from '../rules/totals.ts';

/**
 * Typed as a Record over the sources, so a new kind of source does not compile until it has a
 * label.
 */
const LOG_SOURCE_LABEL: Record<LogSource['source'], string> = {
  'server-access-logs': 'S3 server access logs',
  cloudtrail: 'CloudTrail',
  cloudfront: 'CloudFront standard logs',
};

/** What a bucket of logs holds and costs today. */
interface Stored {
  /**
   * Summed over all storage types of the bucket, not just over the logs.
   */
  bytes: number;
  /**
   * The cost of everything stored, which serves as the ceiling when the share of old logs is
   * unknown.
   */
  monthlyUsd: number;
  /** Nothing when CloudWatch has told nothing. */
  storage: StorageEvidence | undefined;
}

/**
 * These three fields are set together, so that an amount never stands beside the quality or
 * explanation of another way of pricing.
 */
type Amount = Pick<MoneyLeakFinding, 'monthlyUsd' | 'dataQuality' | 'costBasis'>;

/** Logs that are kept for ever: one finding for each prefix that they are written under. */
export function detectLogBucketsWithoutExpiration(
  input: BucketLeakInput,
  { logExpirationDays: days }: DetectionOptions,
): MoneyLeakFinding[] {
  const { bucket, region, inventory } = input;
  const lifecycle = readable(input.lifecycle);
  // Rules that could not be read do not prove that logs are kept for ever.
  if (!lifecycle) return [];
  const uncovered = input.logSources.filter(({ prefix }) =>
    isUncovered(lifecycle.rules, prefix, hasCurrentExpiration),
  );
  // Several sources may write under one prefix, and one rule would serve them all, so they share a
  // finding. The map keeps the order in which prefixes first appear.
  const byPrefix = Map.groupBy(uncovered, ({ prefix }) => prefix);
  const stored = sumUp(readable(input.storage), region);
  const isVersioned = keepsVersions(input);

  return [...byPrefix].map(([prefix, sources]) => {
    // Looked up by the exact prefix; an index that does not list it falls through to the next way.
    const logs = inventory?.logPrefixOlder.get(prefix);
    // Growth is measured for the bucket as a whole, so it can be put down to a prefix only when
    // there is just one.
    const amount = logs
      ? priceOldLogs(logs, region, days, inventory?.asOf)
      : stored.storage && byPrefix.size === 1
        ? priceGrowth(stored, stored.storage, days)
        : unknownAmount;
    const { monthlyUsd } = amount;
    // A ceiling of zero would say nothing, so it is left out when no storage is known or priced.
    const isBounded = monthlyUsd === null && stored.monthlyUsd > 0;
    const labels = [...new Set(sources.map(({ source }) => LOG_SOURCE_LABEL[source]))].join(', ');
    const hasTrail = sources.some(({ source }) => source === 'cloudtrail');
    // The prefix is part of the id because a bucket can have several of these findings. Without an
    // amount the severity follows the cost of the whole bucket: medium from 10 dollars a month,
    // otherwise low. The prefix in the fix is also what markShared compares to find logs that lie
    // within other logs.
    return {
      id: `log-no-expiration:${bucket}:${prefix}`,
      category: 'log-no-expiration',
      bucket,
      region,
      title: `${labels} kept forever in ${bucket}`,
      summary: `Logs under "${prefix || '(bucket root)'}" have no expiration rule, so this bucket grows every day.`,
      severity: monthlyUsd === null ? (stored.monthlyUsd >= 10 ? 'medium' : 'low') : severityFor(monthlyUsd),
      ...amount,
      ...(isBounded && { upperBoundUsd: stored.monthlyUsd }),
      amountKind: 'savings',
      basis: 'estimate',
      lowerBound: false,
      evidence: [
        ...sources.map(
          ({ source, origin }) =>
            `${LOG_SOURCE_LABEL[source]} from ${origin} write to "${prefix || '(bucket root)'}".`,
        ),
        stored.storage
          ? `Current bucket storage ≈ ${formatBytesShort(stored.bytes)} (${usd(stored.monthlyUsd)}/month estimate).`
          : 'Bucket storage metrics were unavailable.',
        ...(isVersioned
          ? [
              'The bucket is versioned: expiring current objects creates delete markers, so the fix also expires noncurrent versions.',
            ]
          : []),
      ],
      recommendation: `Expire logs after ${days} days (check your audit or compliance retention first${hasTrail ? '; CloudTrail logs are often kept for a year or more' : ''}).`,
      fix: { kind: 'log-expiration', days, prefix, ...(isVersioned && { noncurrentDays: 7 }) },
      fixLabel: `Expire "${prefix || '(entire bucket)'}" after ${days} days`,
    };
  });
}

const unknownAmount: Amount = {
  monthlyUsd: null,
  dataQuality: 'insufficient',
  costBasis:
    'Insufficient data: neither an S3 Inventory index nor CloudWatch storage history is available for this bucket.',
};

/**
 * Absent storage gives zeros, and a type without a known price adds its bytes but no cost.
 */
function sumUp(storage: StorageEvidence | undefined, region: string): Stored {
  const types = Object.entries(storage?.bytesByType ?? {});
  return {
    storage,
    bytes: types.reduce((sum, [, bytes]) => sum + bytes, 0),
    monthlyUsd: types.reduce(
      (sum, [type, bytes]) => sum + (bytes / GIB) * (getPricePerGB(region, type) ?? 0),
      0,
    ),
  };
}

function priceOldLogs(logs: OldLogs, region: string, days: number, asOf = 'latest run'): Amount {
  // Only chooses the wording of the cost basis; the amount is priced from the aggregate either
  // way.
  const isAllStandard = logs.byStorageClass.every(({ storageClass }) => isStandard(storageClass));
  return {
    monthlyUsd: monthlyAggregateUsd(logs, region),
    dataQuality: 'complete',
    costBasis: `S3 Inventory (${asOf}): ${formatBytesShort(logs.bytes)} under this prefix is older than ${days} days × ${isAllStandard ? 'Standard' : 'storage-class'} list price.`,
  };
}

/** A bucket that grows evenly levels off once as much expires as is added. */
function priceGrowth({ bytes, monthlyUsd }: Stored, storage: StorageEvidence, days: number): Amount {
  const { bytesByType, standardBytes30dAgo, daysBetween } = storage;
  // No earlier figure, or a span that is absent or 0 days, counts as no growth, which also avoids
  // dividing by zero. From 70 to 100 GiB in 30 days gives 1 GiB a day.
  const growth =
    standardBytes30dAgo !== undefined && daysBetween
      ? ((bytesByType.StandardStorage ?? 0) - standardBytes30dAgo) / daysBetween
      : 0;
  // A bucket that shrinks or stands still gives no steady state to compare with, so the amount is
  // null, not 0.
  if (growth <= 0)
    return {
      monthlyUsd: null,
      dataQuality: 'insufficient',
      costBasis: `CloudWatch shows ${formatBytesShort(bytes)} (${usd(monthlyUsd)}/month) but no usable 30-day growth history, so the share older than ${days} days is unknown.`,
    };
  const steady = growth * days;
  // A bucket still smaller than its steady size has no excess: at 1 GiB a day and 90 days, 60 GiB
  // give 0 and 100 GiB give 10.
  const excess = Math.max(0, bytes - steady);
  // The excess is priced at the average of the bucket, so 10 of 100 GiB take a tenth of the
  // monthly cost. The check keeps an empty bucket from dividing by zero.
  return {
    monthlyUsd: bytes > 0 ? (monthlyUsd * excess) / bytes : 0,
    dataQuality: 'sampled',
    costBasis: `CloudWatch shows ~${formatBytesShort(growth)}/day of growth. With a ${days}-day expiration the bucket would level off near ${formatBytesShort(steady)} instead of today's ${formatBytesShort(bytes)}. Assumes all growth is logs and ingestion stays constant.`,
  };
}
