/*
 * Reports noncurrent versions that no expiration rule covers, drawing on a scan of the version
 * history and on the inventory index. The scan can be checked against rules key by key but may be
 * cut short; the index is complete but only usable when no rule covers the whole bucket. The scan
 * sets the first figures, and the index replaces the amount if there is no scan or if a truncated
 * one found less. Size decides whether to report, while the amount covers only versions old enough
 * to be removed.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import { inThousands } from '../../text/inThousands.ts';
import { DAY_MS } from '../evidence/days.ts';
import {
  type BucketLeakInput,
  keepsVersions,
  type NoncurrentVersion,
  type PricedAggregate,
  readable,
} from '../rules/evidence.ts';
import { isStandard, monthlyAggregateUsd, monthlyStorageUsd } from '../rules/prices.ts';
import { hasNoncurrentExpiration, isUncovered } from '../rules/ruleCoverage.ts';
import { formatBytesShort, usd } from '../rules/texts.ts';
import { severityFor } from '../rules/totals.ts';

/** Old versions that no rule ever deletes. */
export function detectNoncurrentVersions(
  input: BucketLeakInput,
  { noncurrentDays: days, minNoncurrentBytes }: DetectionOptions,
): MoneyLeakFinding | undefined {
  const { bucket, region, nowMs } = input;
  const lifecycle = readable(input.lifecycle);
  if (!keepsVersions(input) || !lifecycle) return undefined;
  const sample = readable(input.versions);
  // What the index counts cannot be told apart by the prefixes of rules.
  const isBucketUncovered = isUncovered(lifecycle.rules, '', hasNoncurrentExpiration);
  // A rule for the empty prefix covers everything and rules the index out. A rule for logs/ alone
  // does not, so the index is then used with the versions under logs/ included.
  const indexed = isBucketUncovered ? input.inventory?.noncurrentOlder : undefined;
  const uncovered = (sample?.noncurrent ?? []).filter(({ key }) =>
    isUncovered(lifecycle.rules, key, hasNoncurrentExpiration),
  );
  // The scan found old versions and each is covered, so the index is not consulted. A scan that
  // found none at all goes on, as a truncated one may have missed them.
  if (sample?.noncurrent.length && !uncovered.length) return undefined;
  if (!sample && !indexed) return undefined;

  // A version that does not say since when it is noncurrent is not priced, but its bytes still
  // count in the total.
  const expiring = uncovered.filter(
    ({ noncurrentSinceMs }) => noncurrentSinceMs !== undefined && noncurrentSinceMs <= nowMs - days * DAY_MS,
  );
  const costOf = (versions: readonly NoncurrentVersion[]) =>
    versions.reduce((sum, { size, storageClass }) => sum + monthlyStorageUsd(size, region, storageClass), 0);
  // The two figures differ on purpose: bytes cover all uncovered versions, the amount only the
  // expiring ones. With 0.5 GiB past the limit and 1.5 GiB not yet, 2 GiB are measured and 0.5 ×
  // 0.023 = 0.0115 is the amount.
  let measuredBytes = bytesOf(uncovered);
  let monthlyUsd = costOf(expiring);
  let lowerBound = !!sample?.truncated;
  const evidence: string[] = [];
  if (sample) {
    evidence.push(
      `${inThousands(uncovered.length)} noncurrent version(s) totalling ${formatBytesShort(measuredBytes)} (${usd(costOf(uncovered))}/month) are not covered by a NoncurrentVersionExpiration rule.`,
      `${formatBytesShort(bytesOf(expiring))} has been noncurrent for more than ${days} days and would be removed by the proposed rule.`,
    );
    if (sample.truncated)
      evidence.push(
        `Sampled the first ${inThousands(sample.versionsScanned)} versions only; the bucket holds more.`,
      );
  }
  // A complete scan is preferred to the index. A truncated one gives way only if the index holds
  // more than the expiring versions it found, such as 1000 GiB against 0.5.
  if (indexed && (!sample || (sample.truncated && indexed.bytes > bytesOf(expiring)))) {
    monthlyUsd = monthlyAggregateUsd(indexed, region);
    // The index counts only older versions while the scan includes recent ones, so the larger
    // number is kept and the size never drops below what was seen.
    measuredBytes = Math.max(measuredBytes, indexed.bytes);
    // The index is not a sample, so its amount is not marked as a minimum, even if the scan was
    // truncated.
    lowerBound = false;
    evidence.push(
      `S3 Inventory (${input.inventory?.asOf ?? 'latest run'}) lists ${formatBytesShort(indexed.bytes)} of noncurrent versions last modified more than ${days} days ago${sample ? priceNote(indexed) : ''}.`,
    );
  }
  // Compares all uncovered bytes, including versions too young to be removed, so a finding can
  // have a small amount or even 0.
  if (measuredBytes < minNoncurrentBytes) return undefined;

  return {
    id: `noncurrent-versions:${bucket}`,
    category: 'noncurrent-versions',
    bucket,
    region,
    title: `Noncurrent versions never expire in ${bucket}`,
    summary: `Every overwrite and delete keeps the old version forever. ${formatBytesShort(measuredBytes)}${lowerBound ? '+' : ''} of noncurrent data is billed at full storage price.`,
    severity: severityFor(monthlyUsd),
    monthlyUsd,
    amountKind: 'savings',
    basis: 'estimate',
    lowerBound,
    dataQuality: lowerBound ? 'sampled' : 'complete',
    costBasis: `Bytes of versions noncurrent for more than ${days} days × ${region} storage-class list price.${lowerBound ? ' Version history was sampled, so the real amount is at least this.' : ''}`,
    evidence,
    recommendation: `Add a NoncurrentVersionExpiration rule (${days} days). Versioning still protects recent overwrites and deletes for that window; keep a few newer versions if you need longer recovery.`,
    fix: { kind: 'noncurrent-expiration', noncurrentDays: days },
    fixLabel: `Expire noncurrent versions after ${days} days`,
  };
}

function bytesOf(versions: readonly NoncurrentVersion[]): number {
  return versions.reduce((sum, { size }) => sum + size, 0);
}

function priceNote({ byStorageClass }: PricedAggregate): string {
  // An empty list of classes also counts as all Standard, since every is true for it.
  const isAllStandard = byStorageClass.every(({ storageClass }) => isStandard(storageClass));
  return isAllStandard ? ' (Standard price assumed)' : ' (priced by storage class)';
}
