import { visibleName } from '@corvane/bridge/visibleText.ts';
import { inThousands } from '../../text/inThousands.ts';
import type { EmptiedObjects } from './emptyBucketObjects.ts';
import { speaksOfLock } from './refusedItems.ts';

/** Says why a bucket is not empty. */
export function describeEmptyBucketFailure({
  deleted,
  failed,
  errors,
  lockedVersions,
}: EmptiedObjects): string {
  const counts = `${inThousands(deleted)} object(s) were deleted but ${inThousands(failed)} could not be; the bucket is not empty.`;
  const [first] = errors;
  if (!first) return counts;
  const { key, code, message } = first;
  const name = key ? visibleName(key) : '(unknown key)';
  const reason = `${code ? ` (${code})` : ''}${message ? `: ${message.replace(/\.$/, '')}` : ''}`;
  return `${counts} First error: ${name}${reason}.${describeLocks(errors, lockedVersions)}`;
}

function describeLocks(errors: EmptiedObjects['errors'], lockedVersions: number): string {
  const outlook = 'cannot be removed until the lock expires or is released.';
  if (lockedVersions > 0) {
    const remaining = lockedVersions === 1 ? 'version remains' : 'versions remain';
    return ` ${inThousands(lockedVersions)} ${remaining} because of Object Lock retention or legal hold and ${outlook}`;
  }
  const mayBeLocked = errors.some((refusal) => refusal.code === 'AccessDenied' || speaksOfLock(refusal));
  return mayBeLocked ? ` Objects under Object Lock retention or legal hold ${outlook}` : '';
}
