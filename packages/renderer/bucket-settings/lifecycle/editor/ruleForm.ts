import type { LifecycleFilter, LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import type { Pair } from '@corvane/bridge/bucket-settings/pairs.ts';
import { conditionsOf } from '../../setting/conditionsOf.ts';
import { isSameRule } from '../ruleChange.ts';

/** When objects go to another storage class: after some days, or on a date, as an ISO text, which only old rules have. */
interface TransitionRow {
  storageClass: string;
  days: string;
  date?: string | undefined;
}

/** When old versions go to another storage class. */
interface VersionTransitionRow {
  storageClass: string;
  days: string;
  /** How many newer versions stay in any case. */
  keep: string;
}

/** What the user fills in for a rule. Numbers are as he has typed them. */
export interface RuleForm {
  id: string;
  status: 'Enabled' | 'Disabled';
  prefix: string;
  tags: Pair[];
  minSize: string;
  maxSize: string;
  transitions: TransitionRow[];
  versionTransitions: VersionTransitionRow[];
  expireDays: string;
  /** Only for a rule that had one, as an ISO text. */
  expireDate?: string | undefined;
  removesMarkers: boolean;
  versionDays: string;
  versionKeep: string;
  abortDays: string;
}

/** A rule that does nothing yet. */
export const emptyRuleForm: RuleForm = {
  id: '',
  status: 'Enabled',
  prefix: '',
  tags: [],
  minSize: '',
  maxSize: '',
  transitions: [],
  versionTransitions: [],
  expireDays: '',
  removesMarkers: false,
  versionDays: '',
  versionKeep: '',
  abortDays: '',
};

/** A rule as the user can change it. */
export function toRuleForm(rule: LifecycleRule): RuleForm {
  const { prefix = '', tags, objectSizeGreaterThan, objectSizeLessThan } = conditionsOf(rule);
  const { expiration, noncurrentVersionExpiration: versions } = rule;
  return {
    id: rule.id ?? '',
    status: rule.status ?? 'Enabled',
    prefix,
    tags,
    minSize: textOf(objectSizeGreaterThan),
    maxSize: textOf(objectSizeLessThan),
    transitions: (rule.transitions ?? []).map(({ storageClass = '', days, date }) => ({
      storageClass,
      days: textOf(days),
      date,
    })),
    versionTransitions: (rule.noncurrentVersionTransitions ?? []).map((row) => ({
      storageClass: row.storageClass ?? '',
      days: textOf(row.noncurrentDays),
      keep: textOf(row.newerNoncurrentVersions),
    })),
    expireDays: textOf(expiration?.days),
    expireDate: expiration?.date,
    removesMarkers: expiration?.expiredObjectDeleteMarker ?? false,
    versionDays: textOf(versions?.noncurrentDays),
    versionKeep: textOf(versions?.newerNoncurrentVersions),
    abortDays: textOf(rule.abortIncompleteMultipartUpload?.daysAfterInitiation),
  };
}

/** The rule that a form without faults stands for. What the user has not touched of the `edited` one stays to the letter. */
export function toRule(form: RuleForm, edited?: LifecycleRule): LifecycleRule {
  const filled = membersOf(form);
  if (!edited) return filled;
  const untouched = membersOf(toRuleForm(edited));
  // An old rule's prefix moves into the filter.
  const rule = edited.prefix === undefined ? edited : { ...edited, prefix: undefined, filter: undefined };
  const names = Object.keys(filled) as (keyof LifecycleRule)[];
  const changed = names.filter(
    (name) => rule[name] === undefined || !isSameRule({ [name]: filled[name] }, { [name]: untouched[name] }),
  );
  return { ...rule, ...Object.fromEntries(changed.map((name) => [name, filled[name]])) };
}

function membersOf(form: RuleForm): LifecycleRule {
  const [expireDays, versionDays, abortDays] = [form.expireDays, form.versionDays, form.abortDays].map(
    // No days are no action.
    (text) => countOf(text) || undefined,
  );
  const versionKeep = countOf(form.versionKeep);
  return {
    id: form.id.trim(),
    status: form.status,
    filter: toFilter(form),
    transitions: listOf(
      form.transitions.map(({ storageClass, days, date }) =>
        date ? { date, storageClass } : { days: countOf(days), storageClass },
      ),
    ),
    noncurrentVersionTransitions: listOf(
      form.versionTransitions.map(({ storageClass, days, keep }) => ({
        noncurrentDays: countOf(days),
        newerNoncurrentVersions: countOf(keep),
        storageClass,
      })),
    ),
    expiration:
      expireDays || form.expireDate || form.removesMarkers
        ? {
            days: expireDays,
            date: form.expireDate || undefined,
            expiredObjectDeleteMarker: form.removesMarkers || undefined,
          }
        : undefined,
    noncurrentVersionExpiration:
      versionDays || versionKeep
        ? { noncurrentDays: versionDays, newerNoncurrentVersions: versionKeep }
        : undefined,
    abortIncompleteMultipartUpload: abortDays ? { daysAfterInitiation: abortDays } : undefined,
  };
}

/** S3 wants several conditions in `and`, and refuses one alone there. */
function toFilter(form: RuleForm): LifecycleFilter {
  const { tags } = form;
  const alone = Object.entries({
    prefix: form.prefix || undefined,
    objectSizeGreaterThan: countOf(form.minSize),
    objectSizeLessThan: countOf(form.maxSize),
  }).filter(([, value]) => value !== undefined);
  if (alone.length + tags.length > 1) {
    return { and: { ...Object.fromEntries(alone), ...(tags.length && { tags }) } };
  }
  if (tags[0]) return { tag: tags[0] };
  return alone.length ? Object.fromEntries(alone) : { prefix: '' };
}

/** A whole number that was typed; nothing where there is none. */
export function countOf(text: string): number | undefined {
  const count = Number(text);
  return /^\s*\d+\s*$/.test(text) && Number.isSafeInteger(count) ? count : undefined;
}

const textOf = (count: number | undefined) => (count === undefined ? '' : String(count));
const listOf = <Row>(rows: Row[]) => (rows.length ? rows : undefined);
