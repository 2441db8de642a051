/*
 * Checks the pure functions behind the bucket list: how a reply changes it, how the filter narrows
 * it and where a key moves.
 */
import { expect, test } from 'vitest';
import { afterReply, type Listing, matching, step } from './listing.ts';

test('a failed refresh keeps the list, a lost session does not', () => {
  const listed: Listing = { state: 'listed', buckets: ['a'] };
  const after = (before: Listing, error: string) =>
    afterReply(before, { success: false, error }, 'Unknown error');

  const stale = after(listed, 'Access Denied');
  expect(stale).toEqual({ state: 'listed', buckets: ['a'], stale: 'Access Denied' });
  // Success replaces the whole state, so the stale note goes, and an empty list still counts as
  // listed.
  expect(afterReply(stale, { success: true, buckets: [] }, '')).toEqual({ state: 'listed', buckets: [] });
  // An empty error text gives way to the fallback message.
  expect(after({ state: 'loading' }, '')).toEqual({ state: 'failed', reason: 'Unknown error' });
  expect(after(listed, 'No active AWS session.')).toEqual({ state: 'disconnected' });
});

test('the filter finds a part of a name in any case', () => {
  // Spaces around the filter are trimmed.
  expect(matching(['logs-eu', 'Photos', 'eu-photos'], ' PHOTO ')).toEqual(['Photos', 'eu-photos']);
  expect(matching(['a', 'b'], ' ')).toEqual(['a', 'b']);
});

// Row -1 means that no row is current: ArrowDown gives -1 + 1 = 0, and ArrowUp is held at 0.
test.each([
  ['ArrowDown', -1, 3, 0],
  ['ArrowDown', 2, 3, 2],
  ['ArrowUp', -1, 3, 0],
  ['ArrowUp', 2, 3, 1],
  ['Home', 2, 3, 0],
  ['End', -1, 3, 2],
  ['End', -1, 0, undefined],
  ['a', 1, 3, undefined],
])('%s in row %i of %i leads to row %s', (key, row, count, to) => {
  expect(step(key, row, count)).toBe(to);
});
