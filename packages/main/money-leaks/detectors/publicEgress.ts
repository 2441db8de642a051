/*
 * Turns what was gathered about one bucket into at most one finding about the cost of direct
 * downloads. The bucket must be open in some way, and its measured bytes must reach the threshold,
 * before anything is priced. From there the byte count feeds the texts, the monthly amount and,
 * through that amount, the severity.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import { type BucketLeakInput, readable } from '../rules/evidence.ts';
import { EGRESS_USD_PER_GB, egressMonthlyUsd } from '../rules/prices.ts';
import { formatBytesShort } from '../rules/texts.ts';
import { severityFor } from '../rules/totals.ts';

/** Much that strangers download straight from a bucket. */
export function detectPublicEgress(
  { bucket, region, exposure, requestMetrics }: BucketLeakInput,
  { minEgressBytes }: DetectionOptions,
): MoneyLeakFinding | undefined {
  // A flag that is unset leaves a falsy entry, which the filter drops. Both flags give "public,
  // static-website"; neither gives an empty string, which ends the check below.
  const kind = [exposure?.isPublic && 'public', exposure?.website && 'static-website']
    .filter(Boolean)
    .join(', ');
  // Undefined bytes mean that nothing was measured, which is not the same as 0 bytes, so no
  // finding is made. A count equal to the threshold is reported.
  const { filterIds = [], bytesDownloaded30d: bytes } = readable(requestMetrics) ?? {};
  if (!kind || bytes === undefined || bytes < minEgressBytes) return undefined;

  const downloaded = formatBytesShort(bytes);
  const monthlyUsd = egressMonthlyUsd(bytes);
  const evidence = [
    `Bucket is ${kind}.`,
    `CloudWatch request metrics (${filterIds.join(', ')}): ${downloaded} BytesDownloaded in the last 30 days.`,
  ];
  // Being an origin changes only the evidence and the recommendation. The amount still covers all
  // measured bytes.
  if (exposure?.cloudFrontOrigin)
    evidence.push(
      'The bucket is also a CloudFront origin. Transfer from S3 to CloudFront is free, so part of this traffic may not be billed as internet egress.',
    );
  return {
    id: `public-egress:${bucket}`,
    category: 'public-egress',
    bucket,
    region,
    title: `High direct egress from ${bucket}`,
    summary: `${downloaded} downloaded in 30 days straight from a ${kind} bucket.`,
    severity: severityFor(monthlyUsd),
    monthlyUsd,
    amountKind: 'cost-at-risk',
    basis: 'estimate',
    lowerBound: false,
    dataQuality: 'complete',
    costBasis: `BytesDownloaded × $${EGRESS_USD_PER_GB}/GB (internet transfer, first 10 TB tier). In-Region and CloudFront-bound transfers are free and the account's first 100 GB/month are free, so the billed amount can be lower. Compare with billed data transfer from Cost Explorer.`,
    evidence,
    recommendation: exposure?.cloudFrontOrigin
      ? 'Make sure clients use the CloudFront URL rather than the S3 endpoint, and block direct public reads with Origin Access Control.'
      : 'Serve this content through CloudFront with Origin Access Control: S3 → CloudFront transfer is free, caching cuts requests, and CloudFront includes 1 TB/month of free transfer. Then turn off public S3 access.',
  };
}
