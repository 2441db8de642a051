/*
 * Runs the schedule on a fake clock and notes the minute and the reason of each check.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { UpdateSchedule } from './updateSchedule.ts';

const minutes = 60_000;
let hasNetwork: boolean;
/** The minutes after the start at which was looked for updates, and why. */
let checks: [minute: number, reason: string | undefined][];
let schedule: UpdateSchedule;

beforeEach(() => {
  vi.useFakeTimers();
  const begun = Date.now();
  hasNetwork = true;
  checks = [];
  const reasons: string[] = [];
  schedule = new UpdateSchedule({
    async check() {
      // The schedule logs the reason in brackets right before it calls check, so the last logged
      // one belongs to this check.
      checks.push([(Date.now() - begun) / minutes, reasons.at(-1)]);
      return hasNetwork;
    },
    log: { info: (line) => void reasons.push(/\((.+)\)/.exec(String(line))?.[1] ?? '') },
  });
  schedule.start();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The async form lets promises settle between timers; a retry is only set after the check before
 * it has been awaited.
 */
const pass = (time: number) => vi.advanceTimersByTimeAsync(time * minutes);

it('looks at the start, each half hour, and when a window is used, but never twice in 15 minutes', async () => {
  await pass(10);
  schedule.onFocus();
  await pass(10);
  schedule.onFocus();
  // The interval at minute 30 is left out, as the focus check at 20 was only 10 minutes earlier.
  await pass(70);
  expect(checks).toEqual([
    [0, 'startup'],
    [20, 'window-focus'],
    [60, 'interval'],
    [90, 'interval'],
  ]);
});

it('looks every two minutes while there is no network, also after the computer has slept', async () => {
  await pass(1);
  hasNetwork = false;
  await pass(32);
  // Moves the clock from 33 to 53 without firing timers, as sleep does. The last check was at 32,
  // so the focus is 21 minutes later and due; its failure replaces the pending retry with one at
  // 55.
  vi.setSystemTime(Date.now() + 20 * minutes);
  schedule.onFocus();
  await pass(3);
  hasNetwork = true;
  await pass(10);
  const again = 'retry-after-network-error';
  expect(checks).toEqual([
    [0, 'startup'],
    [30, 'interval'],
    [32, again],
    [53, 'window-focus'],
    [55, again],
    [57, again],
  ]);
});
