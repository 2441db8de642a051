import type { LifecycleRule as S3Rule } from '@aws-sdk/client-s3';
import type { LifecycleRule } from '@corvane/bridge/bucket-settings/lifecycle.ts';
import { readIsoDate, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { toSoundRule } from './ruleScope.ts';

/** What a member of a rule must be: a value that is read, a list, or a record with members of its own. */
type Form = ((sent: unknown) => unknown) | [Form] | { [name: string]: Form };

const text = (sent: unknown) => (typeof sent === 'string' ? sent : undefined);
const number = (sent: unknown) => (Number.isSafeInteger(sent) ? sent : undefined);
const flag = (sent: unknown) => (typeof sent === 'boolean' ? sent : undefined);
const status = (sent: unknown) => (sent === 'Enabled' || sent === 'Disabled' ? sent : undefined);

const tag = { key: text, value: text };
const sizes = { objectSizeGreaterThan: number, objectSizeLessThan: number };
const filter: Form = { prefix: text, tag, ...sizes, and: { prefix: text, tags: [tag], ...sizes } };
const rule: Record<keyof LifecycleRule, Form> = {
  id: text,
  status,
  prefix: text,
  filter,
  transitions: [{ days: number, date: readIsoDate, storageClass: text }],
  noncurrentVersionTransitions: [
    { noncurrentDays: number, storageClass: text, newerNoncurrentVersions: number },
  ],
  expiration: { days: number, date: readIsoDate, expiredObjectDeleteMarker: flag },
  noncurrentVersionExpiration: { noncurrentDays: number, newerNoncurrentVersions: number },
  abortIncompleteMultipartUpload: { daysAfterInitiation: number },
};

/**
 * Rules from the window as S3 names their members. What cannot be read is refused: a rule without one of its conditions
 * deletes more than it should.
 */
export function readRules(sent: unknown): S3Rule[] {
  requireInput(Array.isArray(sent), 'The lifecycle rules are missing.');
  return sent.map((each, index) => {
    const whole = isRecord(each) && { ...each, id: each.id || undefined, status: each.status || 'Enabled' };
    return readMember(whole, rule, `Lifecycle rule ${index + 1}`) as S3Rule;
  });
}

function readMember(sent: unknown, form: Form | undefined, name: string): unknown {
  const wrong = `${name} cannot be read, so nothing was saved.`;
  if (typeof form === 'function') {
    const value = form(sent);
    requireInput(value !== undefined, wrong);
    return value;
  }
  if (Array.isArray(form)) {
    requireInput(Array.isArray(sent), wrong);
    return sent.map((each) => readMember(each, form[0], name));
  }
  requireInput(form && isRecord(sent), wrong);
  const given = Object.entries(sent).filter(([, value]) => value !== undefined && !isEmptyList(value));
  // S3 answers with an empty filter where a rule is for the whole bucket. One that has lost its conditions is none.
  requireInput(given.length || (form === filter && !Object.keys(sent).length), wrong);
  return Object.fromEntries(
    given.map(([member, value]) => [
      member === 'id' ? 'ID' : member.charAt(0).toUpperCase() + member.slice(1),
      readMember(value, Object.hasOwn(form, member) ? form[member] : undefined, `${name}: ${member}`),
    ]),
  );
}

const isEmptyList = (value: unknown) => Array.isArray(value) && !value.length;

/** A rule of S3 as the window knows it. */
export function toWindowRule(found: S3Rule): LifecycleRule {
  const rule = toWindowValue(found.Filter ? toSoundRule(found) : found) as LifecycleRule;
  return { transitions: [], noncurrentVersionTransitions: [], ...rule };
}

function toWindowValue(value: unknown): unknown {
  if (value instanceof Date) return value.toISOString();
  if (Array.isArray(value)) return value.map(toWindowValue);
  if (!isRecord(value)) return value;
  const members = Object.entries(value).filter(([, each]) => each !== undefined);
  return Object.fromEntries(
    members.map(([name, each]) => [
      name === 'ID' ? 'id' : name.charAt(0).toLowerCase() + name.slice(1),
      toWindowValue(each),
    ]),
  );
}
