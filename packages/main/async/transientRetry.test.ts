/*
 * Drives the retries with a `sleep` that adds up the waits instead of waiting, so that an hour or
 * a day offline passes at once. The last test uses the real timer.
 */
import { expect, it } from 'vitest';
import { withTransientRetry } from './transientRetry.ts';

const failure = (fields: object) => Object.assign(new Error('It failed.'), fields);

it('waits longer and longer, and gives up after the last attempt', async () => {
  const waits: number[] = [];
  const sleep = async (milliseconds: number) => waits.push(milliseconds);
  const fail = async () => Promise.reject(failure({ code: 'EPIPE' }));
  await expect(withTransientRetry(fail, { sleep, maxAttempts: 8 })).rejects.toMatchObject({ code: 'EPIPE' });
  // Eight attempts have seven waits between them. Doubling from 250 reaches 8000 at the sixth, and
  // the seventh is capped there.
  expect(waits).toEqual([250, 500, 1000, 2000, 4000, 8000, 8000]);
  waits.length = 0;
  // A limit below one is raised to one: a single attempt and no wait.
  await expect(withTransientRetry(fail, { sleep, maxAttempts: -1 })).rejects.toMatchObject({ code: 'EPIPE' });
  expect(waits).toEqual([]);
});

it('waits for the network for an hour when it can say so', async () => {
  const offline = failure({ code: 'EHOSTUNREACH' });
  let waited = 0;
  const sleep = async (milliseconds: number) => {
    waited += milliseconds;
  };
  let told = 0;
  const onOffline = () => told++;
  const fail = async () => Promise.reject(offline);
  await expect(withTransientRetry(fail, { sleep, onOffline })).rejects.toBe(offline);
  expect(Math.round(waited / 60_000)).toBe(60);
  // Five waits add up to 7750, then each takes 8000, so the hour is full after 455 waits, each
  // told once.
  expect(told).toBeGreaterThan(100);
  waited = 0;
  await expect(withTransientRetry(fail, { sleep, onOffline, longestOffline: 86_400_000 })).rejects.toBe(
    offline,
  );
  expect(Math.round(waited / 3_600_000)).toBe(24);
  waited = 0;
  await expect(withTransientRetry(fail, { sleep })).rejects.toBe(offline);
  // Without `onOffline` the default of five attempts holds: 250 + 500 + 1000 + 2000.
  expect(waited).toBe(3750);
});

it('ends its wait when it is stopped', async () => {
  const stop = new AbortController();
  const offline = failure({ code: 'ENETDOWN' });
  const retrying = withTransientRetry(async () => Promise.reject(offline), {
    signal: stop.signal,
    // The abort comes during the first wait of 250 milliseconds; the operation's own error comes
    // out, not an abort error.
    onOffline: () => setImmediate(() => stop.abort()),
  });
  await expect(retrying).rejects.toBe(offline);
});
