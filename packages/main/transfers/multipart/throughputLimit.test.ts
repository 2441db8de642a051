/*
 * Runs a throttled stream on a clock that the tests turn by hand, and counts the bytes that have
 * come out at chosen moments. The listeners of receive() set the stream flowing, so they must be
 * attached before the clock moves.
 */
import { PassThrough, Readable } from 'node:stream';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { maybeThrottle } from './throughputLimit.ts';

const second = 1000;

// The stream works out its waits from performance.now(), so that clock must move together with the
// timers.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }));
afterEach(() => void vi.useRealTimers());

/** Tells how many bytes have come so far. */
function receive(stream: Readable) {
  const received = { bytes: 0, error: undefined as Error | undefined };
  stream.on('data', (chunk: Buffer) => {
    received.bytes += chunk.length;
  });
  stream.on('error', (error) => {
    received.error = error;
  });
  return received;
}

// toBe asks for the very same object: without a usable limit, no stream is put in between.
test.each([undefined, 0, -1, Number.NaN, Number.POSITIVE_INFINITY])('adds nothing for %s', (limit) => {
  const source = Readable.from([]);
  expect(maybeThrottle(source, limit)).toBe(source);
});

// Chunk n is due after n seconds. The looks at 0.9, 5.1 and 10.1 seconds keep clear of the due
// moments.
test('lets ten chunks pass in ten seconds, the first after one', async () => {
  const chunks = Array.from({ length: 10 }, () => Buffer.alloc(1000));
  const received = receive(maybeThrottle(Readable.from(chunks), 1000));
  await vi.advanceTimersByTimeAsync(0.9 * second);
  expect(received.bytes).toBe(0);
  await vi.advanceTimersByTimeAsync(4.2 * second);
  expect(received.bytes).toBe(5000);
  await vi.advanceTimersByTimeAsync(5 * second);
  expect(received.bytes).toBe(10_000);
});

// At five seconds, 5000 bytes are due in all, so the 4000 new ones need no wait.
test('makes up for a source that was slow', async () => {
  const source = new PassThrough();
  const received = receive(maybeThrottle(source, 1000));
  source.write(Buffer.alloc(1000));
  await vi.advanceTimersByTimeAsync(5 * second);
  source.write(Buffer.alloc(4000));
  await vi.advanceTimersByTimeAsync(1);
  expect(received.bytes).toBe(5000);
});

// By its rate, this chunk would wait 1000 seconds.
test('holds no chunk for more than a minute', async () => {
  const received = receive(maybeThrottle(Readable.from([Buffer.alloc(1000)]), 1));
  await vi.advanceTimersByTimeAsync(59 * second);
  expect(received.bytes).toBe(0);
  await vi.advanceTimersByTimeAsync(2 * second);
  expect(received.bytes).toBe(1000);
});

// The chunk was due at one second. Destroying the stream at half a second clears its timer.
test('fails with its source, and passes nothing on after that', async () => {
  const source = new PassThrough();
  const received = receive(maybeThrottle(source, 1000));
  source.write(Buffer.alloc(1000));
  await vi.advanceTimersByTimeAsync(0.5 * second);
  source.destroy(new Error('The disk is gone'));
  await vi.advanceTimersByTimeAsync(5 * second);
  expect(received).toEqual({ bytes: 0, error: new Error('The disk is gone') });
});
