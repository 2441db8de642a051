/*
 * Joins the rule of a fix with a bucket's rules, and collects what the user should know about it.
 * The order of steps matters: an enabled rule that does the same ends the work, then the limit is
 * applied, and only then an id is chosen and the list built. The given list is not changed; it is
 * itself the result where there is nothing to add.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { MAX_LIFECYCLE_RULES } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { LifecycleFix } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import { buildFixRule } from './fixRule.ts';
import { LifecycleFixError } from './lifecycleFixError.ts';
import { isLegacyPrefixRule, ruleContentKey, toFilterForm } from './ruleContent.ts';

interface LifecycleFixMerge {
  /** All rules to write. */
  rules: LifecycleRule[];
  /** Nothing when an enabled rule does the same already. */
  added?: LifecycleRule;
  /**
   * When true, `rules` is the very list that was given, with old prefixes still in it.
   */
  noop: boolean;
  /** Of the added rule, or of the one that does the same. */
  ruleId: string;
  /** Whether another rule has the id that the added one would have got. */
  idCollision: boolean;
  warnings: string[];
}

/**
 * Stands without quotes in a warning, where real ids have them.
 */
const unnamed = '(unnamed rule)';

/** Adds the rule of a fix after the bucket's own rules, which go on doing what they do. */
export function mergeLifecycleFix(existing: LifecycleRule[], fix: LifecycleFix): LifecycleFixMerge {
  const proposed = buildFixRule(fix);
  const content = ruleContentKey(proposed);
  // A disabled rule does nothing, so an equal one is no reason to leave the new one out.
  const same = existing.find((rule) => rule.Status === 'Enabled' && ruleContentKey(rule) === content);
  if (same) {
    return {
      rules: existing,
      noop: true,
      ruleId: same.ID ?? unnamed,
      idCollision: false,
      warnings: ['An enabled rule with exactly these settings already exists; nothing will change.'],
    };
  }
  // Asked after the search above, so that a full bucket can still be told that it has the rule.
  if (existing.length >= MAX_LIFECYCLE_RULES) {
    throw new LifecycleFixError(
      'RuleLimitExceeded',
      'This bucket already has 1,000 lifecycle rules (the AWS maximum). Remove one before adding another.',
    );
  }
  const ruleId = freeId(proposed.ID, existing);
  const added = { ...proposed, ID: ruleId };
  return {
    rules: [...existing.map(toFilterForm), added],
    added,
    noop: false,
    ruleId,
    idCollision: ruleId !== proposed.ID,
    warnings: [
      ...idWarnings(proposed.ID, ruleId),
      ...legacyWarnings(existing.filter(isLegacyPrefixRule)),
      ...fixWarnings(fix),
    ],
  };
}

/** The preferred id, with a number where other rules have it already. */
function freeId(preferred: string, existing: readonly LifecycleRule[]): string {
  const taken = new Set(existing.map((rule) => rule.ID));
  let id = preferred;
  // With "x" and "x-2" taken this gives "x-3". It ends because each turn tries another id and the
  // taken ones are finite. Rules without an id block none.
  for (let number = 2; taken.has(id); number++) id = `${preferred}-${number}`;
  return id;
}

function idWarnings(preferred: string, chosen: string): string[] {
  if (chosen === preferred) return [];
  return [
    `A different rule already uses the ID "${preferred}". It is left unchanged and the new rule is named "${chosen}".`,
  ];
}

/**
 * Names five rules at most, so that the text stays short in a bucket with hundreds.
 */
function legacyWarnings(legacy: readonly LifecycleRule[]): string[] {
  if (!legacy.length) return [];
  const use = legacy.length === 1 ? '1 existing rule uses' : `${legacy.length} existing rules use`;
  const names = legacy.slice(0, 5).map(({ ID }) => (ID === undefined ? unnamed : `"${ID}"`));
  return [
    `${use} the deprecated rule-level Prefix (${names.join(', ')}${legacy.length > 5 ? ', …' : ''}). So the configuration uses one rule format, Corvane rewrites it as an equivalent Filter prefix — same objects, same actions — as shown in the diff.`,
  ];
}

/**
 * Gives one warning at most. The empty prefix is asked for first, since it does not end with "/"
 * either and would get the text about other folders.
 */
function fixWarnings(fix: LifecycleFix): string[] {
  if (fix.kind === 'log-expiration' && !fix.prefix) {
    return [
      'This expiration rule has no prefix: every current object in the bucket expires after the chosen number of days. Apply it only to a bucket that holds nothing but logs.',
    ];
  }
  if (fix.kind === 'log-expiration' && !fix.prefix.endsWith('/')) {
    return [
      `The prefix "${fix.prefix}" does not end with "/". The rule expires everything whose name begins with it, also in other folders, such as "${fix.prefix}in/". Make sure that there are only logs.`,
    ];
  }
  if (fix.kind === 'transition' && fix.storageClass === 'STANDARD_IA') {
    return [
      'STANDARD_IA bills a 30-day minimum duration and per-GB retrieval; objects under 128 KB are not transitioned by default.',
    ];
  }
  return [];
}
