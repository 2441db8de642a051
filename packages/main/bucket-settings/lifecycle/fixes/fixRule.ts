/*
 * Builds the S3 rule for each kind of fix out of its actions, an id, the enabled status and a
 * filter. The id depends on the kind, and for a transition on the storage class, but not on days
 * or prefix. So two fixes of one kind with different numbers ask for the same id, and merging has
 * to find a free one.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import type { LifecycleFix } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';

/** What the ids of all rules begin with that come from fixes. */
const MONEY_LEAKS_RULE_PREFIX = 'corvane-money-leaks-';

/** The rule that a fix adds, with the id that it gets unless another rule has it. */
export function buildFixRule(fix: LifecycleFix): LifecycleRule & { ID: string } {
  // An empty prefix covers the whole bucket; a log expiration alone can be narrower.
  return {
    ...actionsOf(fix),
    ID: baseRuleId(fix),
    Status: 'Enabled',
    Filter: { Prefix: fix.kind === 'log-expiration' ? fix.prefix : '' },
  };
}

function baseRuleId(fix: LifecycleFix): string {
  return MONEY_LEAKS_RULE_PREFIX + idSuffixOf(fix);
}

function idSuffixOf(fix: LifecycleFix): string {
  if (fix.kind === 'abort-mpu') return 'abort-incomplete-multipart';
  // STANDARD_IA gives "transition-standard-ia".
  if (fix.kind === 'transition') return `transition-${fix.storageClass.toLowerCase().replace('_', '-')}`;
  return fix.kind;
}

function actionsOf(fix: LifecycleFix): Partial<LifecycleRule> {
  switch (fix.kind) {
    case 'abort-mpu':
      return { AbortIncompleteMultipartUpload: { DaysAfterInitiation: fix.days } };
    case 'noncurrent-expiration':
      return {
        NoncurrentVersionExpiration: {
          NoncurrentDays: fix.noncurrentDays,
          NewerNoncurrentVersions: fix.newerNoncurrentVersions,
        },
      };
    case 'expired-delete-markers':
      return { Expiration: { ExpiredObjectDeleteMarker: true } };
    case 'transition':
      return { Transitions: [{ Days: fix.days, StorageClass: fix.storageClass }] };
    case 'log-expiration':
      // Without noncurrentDays the spread adds no member at all.
      return {
        Expiration: { Days: fix.days },
        ...(fix.noncurrentDays && { NoncurrentVersionExpiration: { NoncurrentDays: fix.noncurrentDays } }),
      };
  }
}
