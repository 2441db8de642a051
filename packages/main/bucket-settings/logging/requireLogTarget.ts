/*
 * Checks where a bucket's log is to go, with one set of rules for any target and a stricter one,
 * built on it, for a target whose policy is to be extended.
 */
import type { LogTarget } from '@corvane/bridge/bucket-settings/logging.ts';
import { bucketNameFault, isKey, requireBucketName, requireInput } from '../../requests/inputs.ts';

const code = 'ValidationError';

/** Fails unless the log of a bucket can go to the target. */
export function requireLogTarget(bucketName: unknown, { targetBucket, targetPrefix }: LogTarget): void {
  // The source only has to pass isKey here. Its name is judged last, so a faulty target is
  // reported first.
  const isTarget = isKey(bucketName) && !bucketNameFault(targetBucket);
  requireInput(isTarget, 'A valid target bucket is required', code);
  const isPrefix = targetPrefix === undefined || typeof targetPrefix === 'string';
  requireInput(isPrefix, 'Target prefix must be text', code);
  requireBucketName(bucketName);
}

/** Fails unless a policy can allow just that. */
export function requireLogDelivery(bucketName: unknown, target: LogTarget): void {
  // Has to come first: the pattern below counts on a prefix that is text or missing.
  requireLogTarget(bucketName, target);
  requireInput(target.targetBucket !== bucketName, 'The logging target must be a different bucket', code);
  requireInput(
    !/[*?$]/.test(target.targetPrefix ?? ''),
    "The target prefix contains *, ? or $, which a bucket policy treats as wildcards or variables. Corvane won't grant log delivery for it automatically; choose a prefix without these characters or add the policy statement yourself.",
    code,
  );
}
