/*
 * Turns a bucket's rules and a fix into what the user is shown of the change: both configurations
 * as text, their diff, and a fingerprint of the rules as they were read. Merging comes first, as
 * its result decides whether there is a second text at all. What it throws, as for a full bucket,
 * goes on to the caller.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { diffLines } from '@corvane/bridge/bucket-settings/diffLines.ts';
import type { LifecycleFix, LifecycleFixPreview } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import { canonicalForm, formatLifecycleConfiguration, lifecycleFingerprint } from './canonicalForm.ts';
import { mergeLifecycleFix } from './mergeLifecycleFix.ts';

/** What a fix would change in a bucket whose lifecycle configuration has just been read. */
export function buildLifecycleFixPreview(
  existing: LifecycleRule[],
  transitionDefaultMinimumObjectSize: string | undefined,
  fix: LifecycleFix,
): LifecycleFixPreview {
  const { rules, added, noop, ruleId, idCollision, warnings } = mergeLifecycleFix(existing, fix);
  // Empty for no rules, so that the placeholder shown in beforeJson does not get into the diff as
  // a removed line.
  const before = existing.length
    ? formatLifecycleConfiguration(existing, transitionDefaultMinimumObjectSize)
    : '';
  const after = noop ? before : formatLifecycleConfiguration(rules, transitionDefaultMinimumObjectSize);
  return {
    fix,
    noop,
    ruleId,
    idCollision,
    existingRuleCount: existing.length,
    resultingRuleCount: rules.length,
    beforeJson: before || '(no lifecycle configuration)',
    afterJson: after,
    addedRuleJson: added ? JSON.stringify(canonicalForm(added), null, 2) : null,
    diff: noop ? [] : diffLines(before, after),
    fingerprint: lifecycleFingerprint(existing, transitionDefaultMinimumObjectSize),
    warnings,
  };
}
