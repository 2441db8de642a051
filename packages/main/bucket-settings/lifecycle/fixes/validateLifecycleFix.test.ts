/*
 * Checks what the validation lets through, and the message with which it refuses the rest. Many
 * rows lie at a limit or just beyond it, such as 3650 and 3651 days.
 */
import { expect, it } from 'vitest';
import { LifecycleFixError } from './lifecycleFixError.ts';
import { validateLifecycleFix } from './validateLifecycleFix.ts';

const standardIa = { kind: 'transition', storageClass: 'STANDARD_IA' };
const intelligentTiering = { kind: 'transition', storageClass: 'INTELLIGENT_TIERING' };
const logs = { kind: 'log-expiration', days: 30, prefix: 'logs/' };

// The length of a prefix is counted in UTF-16 units, so 1024 times "ä" just fits.
it.each([
  { kind: 'abort-mpu', days: 3650 },
  { kind: 'noncurrent-expiration', noncurrentDays: 36_500 },
  { kind: 'noncurrent-expiration', noncurrentDays: 1, newerNoncurrentVersions: 100 },
  { kind: 'expired-delete-markers' },
  { ...intelligentTiering, days: 0 },
  { ...standardIa, days: 30 },
  { ...logs, prefix: '' },
  { ...logs, prefix: 'ä'.repeat(1024), noncurrentDays: 7 },
])('takes %j, and nothing that came along', (fix) => {
  // Both added members must be gone, and an optional number that was not given must not come back
  // as undefined.
  expect(validateLifecycleFix({ ...fix, ID: 'mine', prototype: {} })).toStrictEqual(fix);
});

// Null is treated like a missing member: the result does not have it at all.
it('takes an optional number that is null for none', () => {
  const kept = { kind: 'noncurrent-expiration', noncurrentDays: 30 };
  expect(validateLifecycleFix({ ...kept, newerNoncurrentVersions: null })).toStrictEqual(kept);
  expect(validateLifecycleFix({ ...logs, noncurrentDays: null })).toStrictEqual(logs);
});

// "toString" is a name that plain objects inherit, and must not pass for a kind. The text "30" is
// not converted to a number. For STANDARD_IA one check covers both bounds, so 36,501 days get the
// message about 30 days too.
it.each([
  [undefined, 'fix is required'],
  [[], 'fix is required'],
  [{ kind: 'toString' }, 'Unknown lifecycle fix kind'],
  [{ kind: 'abort-mpu', days: '30' }, 'Abort days must be an integer between 1 and 3650'],
  [{ kind: 'abort-mpu', days: 3651 }, 'Abort days must be an integer between 1 and 3650'],
  [
    { kind: 'noncurrent-expiration', noncurrentDays: 0 },
    'Noncurrent days must be an integer between 1 and 36500',
  ],
  [
    { kind: 'noncurrent-expiration', noncurrentDays: 1, newerNoncurrentVersions: 0 },
    'Versions to keep must be an integer between 1 and 100',
  ],
  [
    { kind: 'transition', storageClass: 'GLACIER', days: 30 },
    'Transition target must be INTELLIGENT_TIERING or STANDARD_IA',
  ],
  [{ ...standardIa, days: 29 }, 'S3 requires at least 30 days before a transition to STANDARD_IA'],
  [{ ...standardIa, days: 36_501 }, 'S3 requires at least 30 days before a transition to STANDARD_IA'],
  [{ ...intelligentTiering, days: 0.5 }, 'Transition days must be an integer between 0 and 36500'],
  [{ ...logs, days: undefined }, 'Expiration days must be an integer between 1 and 36500'],
  [{ ...logs, prefix: undefined }, 'Log prefix must be a string of at most 1024 printable characters'],
  [{ ...logs, prefix: 'logs\t' }, 'Log prefix must be a string of at most 1024 printable characters'],
  [{ ...logs, prefix: 'l'.repeat(1025) }, 'Log prefix must be a string of at most 1024 printable characters'],
  [{ ...logs, noncurrentDays: 0 }, 'Noncurrent days must be an integer between 1 and 36500'],
])('refuses %j', (input, message) => {
  // The code is the same for all of them, so only the message tells which member was refused.
  expect(() => validateLifecycleFix(input)).toThrow(new LifecycleFixError('InvalidParameter', message));
});
