/*
 * Checks that `withDefaultRetention` replaces the mode and length of a default lock but keeps
 * other members beside them.
 */
import { expect, test } from 'vitest';
import { withDefaultRetention } from './defaultRetention.ts';

const DefaultEventHold = { Days: 30 };
const found = {
  ObjectLockEnabled: 'Enabled' as const,
  Rule: { DefaultRetention: { Mode: 'GOVERNANCE' as const, Days: 1, DefaultEventHold } },
};

test.each([
  [
    { mode: 'COMPLIANCE' as const, years: 2 },
    { Mode: 'COMPLIANCE', Years: 2, DefaultEventHold },
  ],
  [undefined, { DefaultEventHold }],
])('a default retention of %j leaves the event hold of new objects', (wanted, DefaultRetention) => {
  // The found `Days: 1` must not survive next to `Years: 2`; `toEqual` ignores members that are
  // undefined.
  const changed = { ObjectLockEnabled: 'Enabled', Rule: { DefaultRetention } };
  expect(withDefaultRetention(found, wanted)).toEqual(changed);
});
