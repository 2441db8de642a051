/*
 * Turns an unknown value into a fix, or throws an error whose message is for the user. Each case
 * builds a new object from checked members alone, which is how anything else is dropped. Numbers
 * are neither converted nor rounded, and the first member that fails ends the work.
 */
import type { LifecycleFix } from '@corvane/bridge/bucket-settings/lifecycleFixes.ts';
import { isRecord } from '../../../requests/isRecord.ts';
import { LifecycleFixError } from './lifecycleFixError.ts';

/**
 * The upper bound for days, except for unfinished uploads, which stop at 3650.
 */
const MAX_DAYS = 36_500;

/** The fix that the window has sent, with nothing else that came along. */
export function validateLifecycleFix(input: unknown): LifecycleFix {
  if (!isRecord(input)) throw invalid('fix is required');
  const { kind, days, storageClass, prefix } = input;
  switch (kind) {
    case 'abort-mpu':
      return { kind, days: wholeNumber('Abort days', days, 1, 3650) };
    case 'noncurrent-expiration':
      return {
        kind,
        noncurrentDays: wholeNumber('Noncurrent days', input.noncurrentDays, 1, MAX_DAYS),
        ...optional(input, 'newerNoncurrentVersions', 'Versions to keep', 100),
      };
    case 'expired-delete-markers':
      return { kind };
    case 'transition':
      if (storageClass !== 'INTELLIGENT_TIERING' && storageClass !== 'STANDARD_IA')
        throw invalid('Transition target must be INTELLIGENT_TIERING or STANDARD_IA');
      // Must come before the general check below, which begins at 0 and would let 29 days through.
      if (storageClass === 'STANDARD_IA' && !isWholeNumber(days, 30, MAX_DAYS))
        throw invalid('S3 requires at least 30 days before a transition to STANDARD_IA');
      return { kind, days: wholeNumber('Transition days', days, 0, MAX_DAYS), storageClass };
    case 'log-expiration':
      return {
        kind,
        days: wholeNumber('Expiration days', days, 1, MAX_DAYS),
        prefix: requirePrefix(prefix),
        ...optional(input, 'noncurrentDays', 'Noncurrent days', MAX_DAYS),
      };
    default:
      throw invalid('Unknown lifecycle fix kind');
  }
}

/**
 * Returns the error and leaves the throwing to the caller, so that TypeScript sees that the code
 * ends there.
 */
function invalid(message: string): LifecycleFixError {
  return new LifecycleFixError('InvalidParameter', message);
}

function isWholeNumber(value: unknown, least: number, most: number): value is number {
  // Number.isInteger is false for anything but a number, and for NaN and Infinity, so Number()
  // converts nothing here and only satisfies the types.
  return Number.isInteger(value) && Number(value) >= least && Number(value) <= most;
}

function wholeNumber(name: string, value: unknown, least: number, most: number): number {
  if (isWholeNumber(value, least, most)) return value;
  throw invalid(`${name} must be an integer between ${least} and ${most}`);
}

function optional<Member extends string>(
  input: Record<string, unknown>,
  member: Member,
  name: string,
  most: number,
): { [key in Member]?: number } {
  const value = input[member];
  // Zero does not mean none: it goes on to the check and fails, as the least is 1.
  if (value === undefined || value === null) return {};
  return { [member]: wholeNumber(name, value, 1, most) } as Record<Member, number>;
}

/**
 * An empty prefix passes, and stands for the whole bucket.
 */
function requirePrefix(prefix: unknown): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what must not be in it.
  if (typeof prefix === 'string' && prefix.length <= 1024 && !/[\0-\x1f]/.test(prefix)) return prefix;
  throw invalid('Log prefix must be a string of at most 1024 printable characters');
}
