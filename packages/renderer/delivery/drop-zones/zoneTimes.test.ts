/*
 * Checks the edges of the time and size texts: where a unit changes, where a zone counts as ending
 * soon, and when it may be forgotten.
 */
import { expect, test, vi } from 'vitest';
import { formatDropZoneBytes } from './formatDropZoneBytes.ts';
import { dropZoneTimeLeft, expiredDropZonesToPurge } from './zoneTimes.ts';

const now = Date.parse('2027-01-02T12:00:00Z');
const [minute, hour, day] = [60_000, 3_600_000, 86_400_000];

// Smaller units are cut, not rounded: 6.5 hours read as 6h. An expired zone is not also expiring
// soon.
test.each([
  [25 * hour, '1d 1h left', false],
  [6.5 * hour, '6h left', false],
  [6 * hour - minute, '5h left', true],
  [59_000, '0m left', true],
  [0, 'Expired', false],
])('with %d ms left: %s', (left, text, expiringSoon) => {
  vi.spyOn(Date, 'now').mockReturnValueOnce(now);
  const expiresAt = new Date(now + left).toISOString();
  expect(dropZoneTimeLeft(expiresAt)).toEqual({ text, expiringSoon, expired: text === 'Expired' });
});

// Exactly 30 days is still too early. A date that cannot be parsed gives NaN, compares as false
// and keeps its zone.
test('a zone may be forgotten after 30 days, not before', () => {
  const ends = [30 * day, 30 * day + 1].map((ago) => ({ expiresAt: new Date(now - ago).toISOString() }));
  expect(expiredDropZonesToPurge([...ends, { expiresAt: 'unknown' }], now)).toEqual([ends[1]]);
});

test('sizes are as people say them', () => {
  // 2 ** 20 - 1 bytes stay in KB and round up to 1024.
  const sizes = [0, 1023, 1536, 2 ** 20 - 1, 100 * 2 ** 20, 5 * 2 ** 30];
  expect(sizes.map(formatDropZoneBytes)).toEqual(['0 B', '1023 B', '1.5 KB', '1024 KB', '100 MB', '5 GB']);
});
