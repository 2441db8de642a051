import { expect, it } from 'vitest';
import { CancelledUploads, getUploadKey } from './cancelledUploads.ts';

it('forgets the older half when it is full', () => {
  const cancelled = new CancelledUploads();
  for (let count = 0; count < 10_000; count++) cancelled.add(getUploadKey('photos', `${count}.jpg`));
  cancelled.add('photos::9999.jpg');
  expect(cancelled.size).toBe(10_000);
  cancelled.add('photos::new.jpg');
  expect(cancelled.size).toBe(5_001);
  expect([cancelled.has('photos::4999.jpg'), cancelled.has('photos::5000.jpg')]).toEqual([false, true]);
});
