/*
 * Turns a failed deletion reply into one message. Without errors for single objects it gives the
 * general error, led by the progress so far; with them it counts what stayed, names the first
 * object with its reason, and adds a hint on permissions where access was denied.
 */
import type { DeleteError, DeleteObjectsFailure } from '@corvane/bridge/objects/browsing.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { shortenName } from '../../ui/index.ts';

/** Says how many of the requested objects were not deleted, and why. */
export function formatDeleteObjectsError(
  { errors = [], error }: DeleteObjectsFailure,
  requested: number,
  deleted = requested - errors.length,
): string {
  // Only the first error is spelled out; the others appear as a number.
  const [first] = errors;
  if (!first) {
    const progress =
      deleted > 0 ? `Stopped after ${formatCount(deleted)} of ${formatCount(requested)} objects. ` : '';
    return progress + (error || 'Failed to delete objects.');
  }

  // May exceed the number of errors, as objects that were never tried count too: 2,500 requested
  // and 1,999 deleted make 501, even with a single error.
  const failed = requested - deleted;
  const lead =
    requested > 1
      ? `${formatCount(failed)} of ${formatCount(requested)} objects ${failed > 1 ? "weren't" : "wasn't"} deleted. `
      : '';
  const more = errors.length > 1 ? ` (and ${formatCount(errors.length - 1)} more)` : '';
  const objects = errors.length > 1 ? 'these objects' : 'this object';
  // One denied object is enough for the hint, even when the object named has another reason.
  const hint = errors.some(({ code }) => code === 'AccessDenied')
    ? ` The profile needs s3:DeleteObject on ${objects} (s3:DeleteObjectVersion for specific versions).`
    : '';
  return `${lead}${shortenName(first.key ?? '')}${more}: ${reasonOf(first)}.${hint}`;
}

/**
 * Drops the closing period, because a code or the caller's own period follows: "Access Denied."
 * becomes "Access Denied (AccessDenied)".
 */
function reasonOf({ message, code }: DeleteError): string {
  const sentence = message?.replace(/\.$/, '');
  if (sentence && code) return `${sentence} (${code})`;
  return sentence || code || 'Unknown error';
}
