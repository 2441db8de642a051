/*
 * Checks a schedule request from the bucket name to the cadence and stops at the first thing that
 * is wrong, so the later patterns can rely on the earlier ones.
 */
import type { InputOf } from '@corvane/bridge/declare.ts';
import type { scheduleRequests } from '@corvane/bridge/security-scan/schedules.ts';
import { isAwsRegionName } from '../../connections/index.ts';
import { isText, requireInput } from '../../requests/inputs.ts';
import { isCadence } from './securityScanScheduler.ts';

const reserved = /^(xn--|sthree-|amzn-s3-demo-)|(-s3alias|--ol-s3|\.mrap|--x-s3|--table-s3)$/;

/** What the user wants of a bucket's schedule, or the reason why that cannot be. */
export function readScheduleInput({
  bucket,
  region,
  cadenceHours = 24,
  enabled = true,
}: InputOf<(typeof scheduleRequests)['zavuScansSchedule']>) {
  // One character, 1 to 61 more and a last one give the 3 to 63 allowed. The lookahead refuses
  // "a..b".
  requireInput(
    isText(bucket) && /^(?!.*\.\.)[a-z0-9][a-z0-9.-]{1,61}[a-z0-9]$/.test(bucket),
    'Enter a valid S3 bucket name (3–63 lowercase letters, numbers, dots, or hyphens)',
  );
  requireInput(!/^\d+(\.\d+){3}$/.test(bucket), 'S3 bucket names cannot use IP-address format');
  requireInput(!reserved.test(bucket), 'This bucket name uses an AWS-reserved prefix or suffix');
  requireInput(isAwsRegionName(region), 'Enter a valid AWS region');
  requireInput(isCadence(cadenceHours), 'Cadence must be a whole number between 1 hour and 30 days');
  return { bucket, region, cadenceHours, enabled: enabled !== false };
}
