/*
 * Adds a lifecycle rule with a fixed ID to a bucket, or updates the one already there. It reads
 * the present rules, builds the complete new list and hands both to replaceRules. S3 replaces a
 * lifecycle configuration as a whole, so the new list has to contain the other rules too.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { MAX_LIFECYCLE_RULES } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { readLifecycle, replaceRules } from '../../bucket-settings/index.ts';
import { codedError } from '../../errors/codedError.ts';

const ruleId = 'mirelo-auto-abort-multipart';

/** Lets S3 itself throw away uploads that are not finished `days` after their begin. All other rules of the bucket stay. */
export async function applyAutoAbortRule(
  bucket: Parameters<typeof readLifecycle>[0],
  days: number,
): Promise<{ ruleId: string; days: number; mergedExisting: boolean }> {
  const before = (await readLifecycle(bucket))?.rules ?? [];
  const own = before.find(({ ID }) => ID === ruleId);
  const abort = { Status: 'Enabled', AbortIncompleteMultipartUpload: { DaysAfterInitiation: days } } as const;
  // Updating sets the status to Enabled, which would also switch on any transitions or expirations
  // of that rule, so such a rule is refused.
  if (own && doesMore(own))
    throw codedError(
      'RuleIdConflict',
      `A lifecycle rule named "${ruleId}" already exists with unrelated settings. Rename or remove it before applying this auto-abort rule.`,
    );
  // The limit matters only when a rule is added; with 1,000 rules, the own one can still be
  // updated.
  if (!own && before.length >= MAX_LIFECYCLE_RULES)
    throw codedError(
      'RuleLimitExceeded',
      'This bucket already has 1,000 lifecycle rules (AWS hard limit). Remove one before adding another.',
    );
  // An existing rule keeps its filter and changes only its status and days.
  const rules = own
    ? before.map((rule) => (rule === own ? { ...rule, ...abort } : rule))
    : [...before, { ID: ruleId, Filter: { Prefix: '' }, ...abort }];
  await replaceRules(bucket, before, rules);
  return { ruleId, days, mergedExisting: !!own };
}

function doesMore({
  Transitions = [],
  NoncurrentVersionTransitions = [],
  Expiration,
  NoncurrentVersionExpiration,
}: LifecycleRule): boolean {
  return !!(
    Transitions.length ||
    NoncurrentVersionTransitions.length ||
    Expiration ||
    NoncurrentVersionExpiration
  );
}
