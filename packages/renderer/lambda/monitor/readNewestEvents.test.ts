/*
 * Tests how the newest events of a log are read, and how later ones are added, against a fake log
 * that is paged from its oldest event on. The clock stands still unless a test sets it, so the
 * ranges that readLog and readOn work out from Date.now are exact.
 */
import type { LambdaLogEvent } from '@corvane/bridge/lambda/maintenance.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { readLog, readOn } from './followedLog.ts';
import type { ReadLogPage } from './readNewestEvents.ts';

const now = Date.UTC(2027, 0, 2);
const second = 1000;
const minute = 60 * second;

beforeEach(() => {
  // Fakes just the date, so promises and timers run as usual. The returned function is called
  // after each test.
  vi.useFakeTimers({ now, toFake: ['Date'] });
  return () => vi.useRealTimers();
});

/** A log as CloudWatch reads it: forwards, in pages, some of which are empty though more follow. */
function logOf(times: number[]) {
  const events: LambdaLogEvent[] = times.map((timestamp, place) => ({
    id: String(place),
    timestamp,
    message: `event ${place}`,
  }));
  // The first answer is empty but has a token, so a reader that stops at an empty page finds
  // nothing. A token is the place to go on from: with a limit of 100, "0" gives events 0 to 99 and
  // then "100", if more follow.
  const readPage = vi.fn<ReadLogPage>(async ({ startTime = 0, endTime = Infinity, nextToken, limit = 0 }) => {
    if (!nextToken) return { events: [], nextToken: '0' };
    const all = events
      .filter(({ timestamp }) => timestamp >= startTime && timestamp <= endTime)
      .sort((a, b) => a.timestamp - b.timestamp);
    const end = Number(nextToken) + limit;
    return { events: all.slice(end - limit, end), nextToken: end < all.length ? String(end) : undefined };
  });
  return { events, readPage };
}

/**
 * Times from old to new, the last being now: an interval of 1000 and a count of 3 give now - 2000,
 * now - 1000 and now.
 */
const everyOf = (interval: number, count: number) =>
  Array.from({ length: count }, (_, place) => now - (count - 1 - place) * interval);

// The last number limits the pages, so reading everything from the start fails. Events of one
// moment may take more, as no shorter range divides them.
test.each([
  ['a few, hours ago', [now - 23 * 60 * minute, now - 20 * 60 * minute], 20],
  ['one each second', everyOf(second, 5000), 20],
  ['a thousand each second', everyOf(1, 90_000), 20],
  ['many at one moment', Array.from({ length: 3000 }, () => now - 5 * minute), 40],
])('reads the newest of a log with %s', async (_, times, mostPages) => {
  const { events, readPage } = logOf(times);
  expect((await readLog(readPage, 24 * 60)).events).toEqual(events.slice(-500));
  expect(readPage.mock.calls.length).toBeLessThanOrEqual(mostPages);
});

test('leaves out what is older than was asked for, and keeps what a clock ahead of this one has written', async () => {
  // Of these, 16 minutes ago lies outside the 15 asked for, and the last is a minute ahead of the
  // clock.
  const { events, readPage } = logOf([now - 16 * minute, now - 14 * minute, now + minute]);
  expect((await readLog(readPage, 15)).events).toEqual(events.slice(1));
});

test('a log that is followed gets late events in their place, none twice, and keeps the newest 2,000', async () => {
  const { events, readPage } = logOf([now - 3 * second, now - second]);
  const first = await readLog(readPage, 15);
  vi.setSystemTime(now + 5 * second);
  // Older than the first reading but missing from it. readOn finds it because it starts 60 seconds
  // before that reading, and sorts it in between the two known events.
  const late = { id: 'late', timestamp: now - 2 * second, message: 'late' };
  events.push(late);
  const second_ = await readOn(readPage, first);
  expect(second_.events).toEqual([events[0], late, events[1]]);

  vi.setSystemTime(now + 10 * second);
  // More than the 2,000 that are kept, so the three older events drop out along with the first 500
  // of these.
  const many = Array.from({ length: 2500 }, (_, place) => ({
    id: `new ${place}`,
    timestamp: now + 5 * second + place,
    message: 'new',
  }));
  events.push(...many);
  const third = await readOn(readPage, second_);
  expect(third.events).toEqual(many.slice(-2000));
  // This reading meets the same events again, and must add none of them.
  expect((await readOn(readPage, third)).events).toEqual(third.events);
});

test('says why there is nothing', async () => {
  const note = 'No logs yet.';
  expect(await readLog(async () => ({ events: [], note }), 15)).toMatchObject({ events: [], note });
});
