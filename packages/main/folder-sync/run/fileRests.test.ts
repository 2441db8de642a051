/*
 * Checks `FileRests` on a faked clock, which each upload moves on by the time it is meant to take.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FileChangedError } from '../steps/step.ts';
import { FileRests } from './fileRests.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }));
afterEach(() => void vi.useRealTimers());

const second = 1000;

// Twice the upload, up to a limit: 20 s give 40 s, but 3600 s give 300 s.
test.for<[number, number]>([
  [0.5, 0],
  [20, 40],
  [3600, 300],
])('a file that was sent in %d s is sent anew after %d s, unless it is as it was', async ([took, rest]) => {
  const rests = new FileRests();
  const send = (md5: string, seconds = 0) =>
    rests.send({ absolutePath: 'film', md5 }, async () => void vi.advanceTimersByTime(seconds * second));
  await send('first', took);
  if (rest > 0) {
    vi.advanceTimersByTime(rest * second - 1);
    await expect(send('second')).rejects.toThrow(FileChangedError);
    vi.advanceTimersByTime(1);
  }
  await send('second', took);
  // The content is the same, so it goes through even during a rest.
  await send('second');
});
