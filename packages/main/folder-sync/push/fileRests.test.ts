/*
 * Tests `FileRests` on a faked clock that moves only when told to. `waitsOf` sends one path with a
 * new md5 each time and tries once a second, so a wait is the number of refused tries.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FileChangedError } from '../steps/step.ts';
import { FileRests } from './fileRests.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }));
afterEach(() => void vi.useRealTimers());

const second = 1000;

/** Each upload is of a newer file, takes so many seconds, and arrives or not. Answers for how many seconds each had to wait. */
async function waitsOf(uploads: { took: number; arrives: boolean }[]): Promise<number[]> {
  const rests = new FileRests();
  const waits: number[] = [];
  for (const [index, { took, arrives }] of uploads.entries()) {
    const upload = async () => {
      vi.advanceTimersByTime(took * second);
      if (!arrives) throw new Error('outrun');
    };
    // A failure of the upload itself ends the wait too: only a `FileChangedError` means that the
    // file still rests.
    const isSent = () =>
      rests.send({ absolutePath: 'film', md5: String(index) }, upload).then(
        () => true,
        (error) => !(error instanceof FileChangedError),
      );
    let wait = 0;
    for (; !(await isSent()); wait++) vi.advanceTimersByTime(second);
    waits.push(wait);
  }
  return waits;
}

// 20 s earn a rest of 40 s, 3600 s would earn 7200 s but are cut to 300, and half a second earns
// none.
test.for<[number, number]>([
  [0.5, 0],
  [20, 40],
  [3600, 300],
])('a file that took %d s to send may be sent anew after %d s', async ([took, wait]) => {
  expect(
    await waitsOf([
      { took, arrives: true },
      { took, arrives: true },
    ]),
  ).toEqual([0, wait]);
});

test('a file that outruns its uploads waits longer each time, until it has arrived', async () => {
  // Failures add up: 10 s rest for 20, then 10 + 10 for 40. An arrival counts its own 10 s alone.
  const uploads = [false, false, true, true].map((arrives) => ({ took: 10, arrives }));
  expect(await waitsOf(uploads)).toEqual([0, 20, 40, 20]);
});

test('an upload that was stopped goes on at once', async () => {
  const rests = new FileRests();
  const upload = { absolutePath: 'film', md5: 'same' };
  const stopped = rests.send(upload, async () => {
    vi.advanceTimersByTime(20 * second);
    throw new Error('stopped');
  });
  await expect(stopped).rejects.toThrow('stopped');
  // The md5 is unchanged, so the 40 s of rest do not hold it up.
  expect(await rests.send(upload, async () => 'sent')).toBe('sent');
});
