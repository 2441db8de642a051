/*
 * Reports delete markers without versions behind them, once enough of them are left uncovered by a
 * cleanup rule. It works from a scan of the version history and needs the lifecycle rules to be
 * readable too. The markers are priced by the bytes of their keys, and a scan that was cut short
 * turns both count and amount into lower bounds.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import { inThousands } from '../../text/inThousands.ts';
import { type BucketLeakInput, keepsVersions, readable } from '../rules/evidence.ts';
import { monthlyStorageUsd } from '../rules/prices.ts';
import { hasDeleteMarkerCleanup, isUncovered } from '../rules/ruleCoverage.ts';

/** Delete markers that nothing is left behind. */
export function detectExpiredDeleteMarkers(
  input: BucketLeakInput,
  { minExpiredDeleteMarkers }: DetectionOptions,
): MoneyLeakFinding | undefined {
  const { bucket, region } = input;
  const [lifecycle, sample] = [readable(input.lifecycle), readable(input.versions)];
  // Without the rules it is unknown whether S3 already cleans up, so unreadable evidence gives no
  // finding rather than a guess.
  if (!keepsVersions(input) || !lifecycle || !sample) return undefined;
  // Coverage is checked key by key, as a rule may apply to one prefix only.
  const markers = sample.expiredDeleteMarkers.filter(({ key }) =>
    isUncovered(lifecycle.rules, key, hasDeleteMarkerCleanup),
  );
  // The minimum applies to what is left after that check: with a minimum of 100, 99 uncovered
  // markers give nothing.
  if (markers.length < minExpiredDeleteMarkers) return undefined;

  const { truncated } = sample;
  // Each is billed as the length of its key.
  const keyBytes = markers.reduce((sum, { key }) => sum + Buffer.byteLength(key), 0);
  // These amounts are tiny: 100 markers with two-byte keys are 200 bytes, so the count, not the
  // cost, decides whether to report.
  const monthlyUsd = monthlyStorageUsd(keyBytes, region);
  return {
    id: `expired-delete-markers:${bucket}`,
    category: 'expired-delete-markers',
    bucket,
    region,
    title: `Expired delete markers in ${bucket}`,
    summary: `${inThousands(markers.length)}${truncated ? '+' : ''} delete markers have no versions left behind them. They cost little to store but slow every version listing.`,
    severity: monthlyUsd >= 10 ? 'medium' : 'low',
    monthlyUsd,
    amountKind: 'savings',
    basis: 'estimate',
    lowerBound: truncated,
    dataQuality: truncated ? 'sampled' : 'complete',
    costBasis:
      'Delete markers are billed in S3 Standard at the byte size of their key names; the larger cost is extra LIST requests and slower version listings, which this estimate does not price.',
    evidence: [
      `${inThousands(markers.length)} expired object delete marker(s) found in ${inThousands(sample.versionsScanned)} scanned version entries.`,
      ...(truncated ? ['Version history was sampled; more markers may exist.'] : []),
    ],
    recommendation:
      'Add an ExpiredObjectDeleteMarker lifecycle rule so S3 removes a delete marker once no versions remain behind it.',
    fix: { kind: 'expired-delete-markers' },
    fixLabel: 'Remove expired delete markers',
  };
}
