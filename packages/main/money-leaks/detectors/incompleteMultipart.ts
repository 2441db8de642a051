/*
 * Finds multipart uploads that started long ago and that no abort rule covers, and prices the
 * parts whose size is known. Uploads pass through two filters: first age and coverage, then
 * whether a size was measured. What falls out at the second still counts as abandoned but makes
 * the amount a lower bound, or unknown if nothing was measured. The evidence lines tell why sizes
 * are absent.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import { inThousands } from '../../text/inThousands.ts';
import { DAY_MS } from '../evidence/days.ts';
import { type BucketLeakInput, readable } from '../rules/evidence.ts';
import { monthlyStorageUsd } from '../rules/prices.ts';
import { hasAbortAction, isUncovered } from '../rules/ruleCoverage.ts';
import { formatBytesShort } from '../rules/texts.ts';
import { severityFor } from '../rules/totals.ts';

/** Uploads that nobody will finish: their parts are billed, and no list of objects shows them. */
export function detectIncompleteMultipart(
  { bucket, region, nowMs, ...input }: BucketLeakInput,
  { abandonedMultipartDays: days }: DetectionOptions,
): MoneyLeakFinding | undefined {
  const [multipart, lifecycle] = [readable(input.multipart), readable(input.lifecycle)];
  // An unreadable upload list or lifecycle ends the search, since neither may be taken for an
  // empty one.
  if (!multipart || !lifecycle) return undefined;
  const cutoff = nowMs - days * DAY_MS;
  // An upload without a start time is left out because its age is unknown. One that started
  // exactly at the cutoff counts. Putting initiatedMs back after the check lets the type know it
  // as a number further down.
  const abandoned = multipart.uploads.flatMap(({ initiatedMs, ...upload }) =>
    initiatedMs !== undefined &&
    initiatedMs <= cutoff &&
    isUncovered(lifecycle.rules, upload.key, hasAbortAction)
      ? { ...upload, initiatedMs }
      : [],
  );
  // Also guards the minimum below, which over an empty list would be Infinity.
  if (!abandoned.length) return undefined;

  // Only an undefined size is dropped; a measured size of 0 bytes stays and counts as sized.
  const sized = abandoned.flatMap(({ bytes, ...upload }) =>
    bytes === undefined ? [] : { ...upload, bytes },
  );
  const measured = formatBytesShort(sized.reduce((sum, { bytes }) => sum + bytes, 0));
  // Priced upload by upload, because each may have its own storage class: 1 GiB at 0.023 and 1 GiB
  // at 0.004 give 0.027.
  const monthlyUsd = sized.reduce(
    (sum, { bytes, storageClass }) => sum + monthlyStorageUsd(bytes, region, storageClass),
    0,
  );
  const unsizedCount = abandoned.length - sized.length;
  const unreadableCount = abandoned.filter(({ isUnreadable }) => isUnreadable).length;
  // Three things make the sum too low: uploads without a size, a list of uploads that was cut off,
  // and a measured upload whose list of parts was cut off.
  const isPartial =
    unsizedCount > 0 || multipart.listTruncated || sized.some(({ partsTruncated }) => partsTruncated);
  const oldest = Math.min(...abandoned.map(({ initiatedMs }) => initiatedMs));
  // Rounded down to whole days, so 30.9 days read as 30.
  const oldestDays = Math.floor((nowMs - oldest) / DAY_MS);
  const evidence = [
    `${inThousands(abandoned.length)} upload(s) older than ${days} days not covered by an AbortIncompleteMultipartUpload rule; oldest started ${oldestDays} days ago.`,
    `${measured} measured across ${inThousands(sized.length)} sized upload(s).`,
  ];
  // Unreadable uploads have a line of their own, so they are subtracted here. Seven unsized
  // uploads, none unreadable, give 7; a single one that is unreadable gives 0 and no line.
  if (unsizedCount > unreadableCount)
    evidence.push(
      `${inThousands(unsizedCount - unreadableCount)} upload(s) were not sized to keep the scan within its request budget.`,
    );
  if (unreadableCount)
    evidence.push(`The parts of ${inThousands(unreadableCount)} upload(s) could not be read.`);
  if (multipart.listTruncated)
    evidence.push('More than 1,000 in-progress uploads exist; only the first page was listed.');
  if (multipart.ownedSkipped)
    evidence.push(`${multipart.ownedSkipped} upload(s) currently being written by Corvane were excluded.`);

  // Nothing at all was measured: that is no amount of zero.
  const isUnknown = !sized.length;
  // With nothing sized, isPartial is true as well, so dataQuality has to ask for isUnknown first
  // to say insufficient instead of sampled.
  return {
    id: `incomplete-multipart:${bucket}`,
    category: 'incomplete-multipart',
    bucket,
    region,
    title: `Abandoned multipart uploads in ${bucket}`,
    summary: isUnknown
      ? 'Invisible upload parts are billed as storage but never appear in object listings. Their size could not be read.'
      : `${measured}${isPartial ? '+' : ''} of invisible upload parts are billed as storage but never appear in object listings.`,
    severity: severityFor(isUnknown ? null : monthlyUsd),
    monthlyUsd: isUnknown ? null : monthlyUsd,
    amountKind: 'savings',
    basis: 'estimate',
    lowerBound: isPartial,
    dataQuality: isUnknown ? 'insufficient' : isPartial ? 'sampled' : 'complete',
    costBasis: isUnknown
      ? 'Insufficient data: the parts of these uploads could not be read.'
      : `Measured part bytes × ${region} storage-class list price per GB-month.${isPartial ? ' Some uploads were not sized, so the real amount is at least this.' : ''}`,
    evidence,
    recommendation: `Add a lifecycle rule that aborts incomplete multipart uploads ${days} days after they start. S3 then removes existing stale uploads and their parts automatically. Use Multipart uploads to inspect or abort individual uploads now.`,
    fix: { kind: 'abort-mpu', days },
    fixLabel: `Abort incomplete uploads after ${days} days`,
  };
}
