import type { LifecycleRule } from '@aws-sdk/client-s3';

type RuleAction = (rule: LifecycleRule) => boolean;

export const hasAbortAction: RuleAction = ({ AbortIncompleteMultipartUpload: abort }) =>
  !!abort?.DaysAfterInitiation;

export const hasNoncurrentExpiration: RuleAction = ({ NoncurrentVersionExpiration: expiration }) =>
  !!(expiration?.NoncurrentDays || expiration?.NewerNoncurrentVersions);

export const hasCurrentExpiration: RuleAction = ({ Expiration: expiration }) =>
  !!(expiration?.Days || expiration?.Date);

/** An expiration of objects also removes delete markers that nothing is left behind. */
export const hasDeleteMarkerCleanup: RuleAction = (rule) =>
  !!rule.Expiration?.ExpiredObjectDeleteMarker || hasCurrentExpiration(rule);

export const hasTransition: RuleAction = ({ Transitions: transitions }) => !!transitions?.length;

/**
 * Whether an enabled rule does something to a key, or to all keys with a prefix. It is unknown where that depends on tags or
 * sizes.
 */
export function ruleCovers(
  rules: readonly LifecycleRule[],
  keyOrPrefix: string,
  hasAction: RuleAction,
): 'yes' | 'no' | 'unknown' {
  const covering = rules.filter(
    (rule) => rule.Status === 'Enabled' && hasAction(rule) && keyOrPrefix.startsWith(rulePrefix(rule)),
  );
  if (!covering.length) return 'no';
  return covering.every(isConditional) ? 'unknown' : 'yes';
}

/** Whether no rule can be doing it: one that depends on tags or sizes might. */
export function isUncovered(
  rules: readonly LifecycleRule[],
  keyOrPrefix: string,
  hasAction: RuleAction,
): boolean {
  return ruleCovers(rules, keyOrPrefix, hasAction) === 'no';
}

function rulePrefix({ Filter, Prefix }: LifecycleRule): string {
  return Filter?.And?.Prefix ?? Filter?.Prefix ?? Prefix ?? '';
}

function isConditional({ Filter }: LifecycleRule): boolean {
  const { Tag, And } = Filter ?? {};
  const hasTag = [Tag, ...(And?.Tags ?? [])].some((tag) => tag?.Key);
  const sizes = [Filter, And].flatMap((part) => [part?.ObjectSizeGreaterThan, part?.ObjectSizeLessThan]);
  return hasTag || sizes.some((size) => typeof size === 'number');
}
