/*
 * Fills the set to its default limit and checks what one more key costs, in size, order and
 * warning.
 */
import { expect, it, vi } from 'vitest';
import { CancelledUploads, getUploadKey } from './cancelledUploads.ts';

it('forgets the older half when it is full, and says so', () => {
  const warned = vi.spyOn(console, 'warn').mockReturnValue();
  const cancelled = new CancelledUploads();
  for (let count = 0; count < 10_000; count++) cancelled.add(getUploadKey('aws', 'photos', `${count}.jpg`));
  // Already there, so nothing is evicted even at the limit.
  cancelled.add('aws::photos::9999.jpg');
  expect(cancelled.size).toBe(10_000);
  cancelled.add('aws::photos::new.jpg');
  // 10,000 less the 5,000 oldest, plus the new key.
  expect(cancelled.size).toBe(5_001);
  expect([cancelled.has('aws::photos::4999.jpg'), cancelled.has('aws::photos::5000.jpg')]).toEqual([
    false,
    true,
  ]);
  expect(warned.mock.calls).toEqual([
    ['[permanentlyCanceled] Set reached max size (10000). Evicted 5000 oldest entries.'],
  ]);
  warned.mockRestore();
});
