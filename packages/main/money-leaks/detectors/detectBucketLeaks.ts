/*
 * Runs the detectors of a bucket over the same evidence and options and gathers what they find in
 * one list. A detector that finds nothing yields undefined, which is dropped before the list goes
 * on to markShared. That step comes last because it compares findings with one another.
 */
import type { MoneyLeakFinding } from '@corvane/bridge/money-leaks/findings.ts';
import type { DetectionOptions } from '@corvane/bridge/money-leaks/report.ts';
import type { BucketLeakInput } from '../rules/evidence.ts';
import { detectExpiredDeleteMarkers } from './expiredDeleteMarkers.ts';
import { detectIncompleteMultipart } from './incompleteMultipart.ts';
import { detectLogBucketsWithoutExpiration } from './logsWithoutExpiration.ts';
import { markShared } from './markShared.ts';
import { detectNoncurrentVersions } from './noncurrentVersions.ts';
import { detectPublicEgress } from './publicEgress.ts';
import { detectStandardWithoutTransition } from './standardWithoutTransition.ts';

/** All that is known to cost money for nothing in a bucket. */
export function detectBucketLeaks(input: BucketLeakInput, options: DetectionOptions): MoneyLeakFinding[] {
  // The order is kept in the result, and tests pick findings by position. The log detector is
  // spread because it returns an array, one finding per prefix.
  const findings = [
    detectIncompleteMultipart(input, options),
    detectNoncurrentVersions(input, options),
    detectExpiredDeleteMarkers(input, options),
    detectStandardWithoutTransition(input, options),
    ...detectLogBucketsWithoutExpiration(input, options),
    detectPublicEgress(input, options),
  ].filter((finding) => finding !== undefined);
  return markShared(findings, input, options);
}
