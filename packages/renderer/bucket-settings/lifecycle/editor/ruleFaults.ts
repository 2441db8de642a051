/*
 * Checks a filled-in form and gathers at most one message for each field. The fields are checked
 * first, each by itself, then those that depend on each other. Only when nothing was found is the
 * form turned into a rule, to see whether that rule does anything. An empty result means that the
 * form can be saved.
 */
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { isIdTaken } from '../ruleChange.ts';
import { countOf, type RuleForm, toRule } from './ruleForm.ts';

/** What is wrong, by field: "id", or "transitions.0.days" for one in a row. "rule" stands for the whole. */
export type RuleFaults = Readonly<Record<string, string | undefined>>;

/**
 * For text that `countOf` refuses, such as "1.5", "1e3" or "-1".
 */
const numberFault = 'Enter a whole number.';
const daysFault = 'Enter the number of days.';

/** What the user has to mend before a form can become a rule among the others. */
export function findRuleFaults(
  form: RuleForm,
  rules: readonly LifecycleRule[],
  edited?: LifecycleRule,
): RuleFaults {
  // A name is set only together with its message, so the number of keys tells below whether
  // anything is wrong.
  const faults: Record<string, string | undefined> = {};
  // Trimmed as in `toRule`, so that the ID compared here is the one the rule will get.
  const id = form.id.trim();
  if (!id) faults.id = 'Rule ID is required';
  else if (isIdTaken(rules, id, edited)) faults.id = 'Another rule of this bucket has this ID.';

  // Without one, the rule would be for all other objects too.
  form.tags.forEach(({ key }, index) => {
    // The value may be empty; only the key is needed.
    if (!key.trim()) faults[`tags.${index}`] = 'Every tag needs a key.';
  });

  // Empty text is a fault only where it is required. A "0" passes here, since it is a whole
  // number.
  const check = (name: string, text: string, isRequired = false) => {
    if (isRequired && !text.trim()) faults[name] = daysFault;
    else if (text.trim() && countOf(text) === undefined) faults[name] = numberFault;
  };
  // These names are members of the form and keys of the faults alike.
  for (const name of ['minSize', 'maxSize', 'expireDays', 'versionDays', 'versionKeep', 'abortDays'] as const)
    check(name, form[name]);
  // An undefined date means that the row goes by days, an empty one that its date is still to be
  // entered. The days of a dated row are not checked, as `toRule` drops them.
  form.transitions.forEach(({ days, date }, index) => {
    if (date === undefined) check(`transitions.${index}.days`, days, true);
    else if (!date) faults[`transitions.${index}.date`] = 'Enter the date.';
  });
  form.versionTransitions.forEach(({ days, keep }, index) => {
    check(`versionTransitions.${index}.days`, days, true);
    check(`versionTransitions.${index}.keep`, keep);
  });

  // Zero days count as none, as they do in `toRule`.
  const expires = countOf(form.expireDays) || form.expireDate;
  if (expires && form.removesMarkers)
    faults.removesMarkers =
      '"Expire after N days" and "Remove expired delete markers" cannot be combined in one rule. Put them in separate rules.';
  else if (countOf(form.expireDays) && form.expireDate)
    faults.expireDays = 'Enter either the days or the date.';
  // Some servers have rules that only count the versions.
  const onlyCounts =
    edited?.noncurrentVersionExpiration && !edited.noncurrentVersionExpiration.noncurrentDays;
  // `??=` lets an earlier message stand: with "x" as the days and "3" to keep, the user still
  // reads that a whole number is needed.
  if (countOf(form.versionKeep) && !countOf(form.versionDays) && !onlyCounts)
    faults.versionDays ??= daysFault;

  // Comes last because `toRule` expects a form without faults. Expiring after "0" days passes the
  // checks above, but leaves a rule without any action.
  if (!Object.keys(faults).length && !doesAnything(toRule(form, edited)))
    faults.rule =
      'Rule must have at least one action: transition, expiration, or abort incomplete multipart.';
  return faults;
}

/**
 * Lists need at least one row, since a rule may come with empty ones. The other actions count as
 * soon as they are there.
 */
function doesAnything(rule: LifecycleRule): boolean {
  return Boolean(
    rule.transitions?.length ||
      rule.noncurrentVersionTransitions?.length ||
      rule.expiration ||
      rule.noncurrentVersionExpiration ||
      rule.abortIncompleteMultipartUpload,
  );
}
