import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FileChangedError } from '../steps/step.ts';
import { FileRests } from './fileRests.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance'] }));
afterEach(() => void vi.useRealTimers());

const second = 1000;

test.for<[string, number, unknown, number]>([
  ['was sent in 20 s', 20 * second, undefined, 40 * second],
  ['changed after 20 s', 20 * second, new FileChangedError(), 40 * second],
  ['was sent in an hour', 3600 * second, undefined, 300 * second],
  ['was sent at once', second / 2, undefined, 0],
  ['was stopped', 20 * second, new Error('stopped'), 0],
])('a file that %s rests', async ([, took, failure, rest]) => {
  const rests = new FileRests();
  const upload = async () => {
    vi.advanceTimersByTime(took);
    if (failure) throw failure;
  };
  await rests.send('film', upload).catch(() => {});
  const isSent = () =>
    rests
      .send('film', async () => {})
      .then(
        () => true,
        () => false,
      );
  if (rest > 0) {
    vi.advanceTimersByTime(rest - 1);
    expect(await isSent()).toBe(false);
    vi.advanceTimersByTime(1);
  }
  expect(await isSent()).toBe(true);
});
