import type { ObjectKeys } from '@corvane/bridge/bucket-settings/bulk.ts';
import { codedError } from '../errors/codedError.ts';
import { isRecord } from './isRecord.ts';

/** Whether a value from the window is a text with more than blanks in it. */
export function isFilled(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}

/** Whether a value from the window can be a key, which may also be made of blanks. */
export function isKey(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}

export function isText(value: unknown): value is string {
  return typeof value === 'string';
}

/** The text that the window has sent, without the blanks around it; empty for all that is none. */
export function trimmed(value: unknown): string {
  return isText(value) ? value.trim() : '';
}

/**
 * Whether a value from the window is a record without other members than these, and each that it has is what it must be. The
 * AWS SDK leaves out what it does not know: a condition with a slip in it would be none.
 */
export function hasOnly(
  value: unknown,
  members: Record<string, (value: unknown) => boolean>,
): value is Record<string, unknown> {
  return (
    isRecord(value) &&
    Object.entries(value).every(
      ([name, each]) => each === undefined || (Object.hasOwn(members, name) && members[name]!(each)),
    )
  );
}

/** Makes of a check of one entry that of a whole list. */
export function isListOf(isEntry: (value: unknown) => boolean): (value: unknown) => boolean {
  return (value) => Array.isArray(value) && value.every(isEntry);
}

/** Brings numbers from the window into their bounds, and puts another one in the place of what is none. */
export function numberWithin(
  least: number,
  most: number,
  round = (value: number) => value,
): (value: unknown, otherwise: number) => number {
  return (value, otherwise) =>
    typeof value === 'number' && !Number.isNaN(value)
      ? Math.min(Math.max(round(value), least), most)
      : otherwise;
}

const isoDate = /^\d{4}-\d\d-(\d\d)(T\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:\d\d)?)?$/;

/**
 * The day or time that the window has sent as ISO text, without a zone in that of this computer. Nothing for all else: `Date`
 * would also read "5", as a day long gone, and take June 31 for July 1.
 */
export function readIsoDate(value: unknown): Date | undefined {
  const [text, day] = isoDate.exec(isText(value) ? value : '') ?? [];
  if (!text || new Date(text.slice(0, 10)).getUTCDate() !== Number(day)) return undefined;
  const date = new Date(text);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

/**
 * Why a value from the window cannot be the name of a bucket, or nothing when it can. What else S3 has against a name, it
 * says itself.
 */
export function bucketNameFault(name: unknown): string | undefined {
  if (typeof name !== 'string' || !name) return 'bucketName is required and must be a non-empty string';
  if (name.length < 3 || name.length > 63) return 'bucketName must be between 3 and 63 characters';
  if (!/^[a-z0-9][a-z0-9.-]*[a-z0-9]$/.test(name)) return 'bucketName contains invalid characters';
  return undefined;
}

/** Fails unless something holds of what the window has sent. */
export function requireInput(holds: unknown, otherwise: string, code = 'InvalidParameter'): asserts holds {
  if (!holds) throw codedError(code, otherwise);
}

/** Fails unless it can be the name of a bucket. */
export function requireBucketName(name: unknown): void {
  const fault = bucketNameFault(name);
  if (fault) throw codedError('InvalidParameter', fault);
}

/** Fails unless a request names a bucket and objects in it. */
export function requireObjects({ bucketName, keys }: ObjectKeys): void {
  requireInput(isFilled(bucketName), 'bucketName is required', 'ValidationError');
  requireInput(Array.isArray(keys) && keys.length > 0, 'keys must be a non-empty array', 'ValidationError');
}

/** Fails unless the user has confirmed a change. */
export function requireConfirmation(confirm: unknown, otherwise: string): void {
  if (confirm !== true) throw codedError('CONFIRMATION_REQUIRED', otherwise);
}
