/*
 * Runs one table of windows and clock times through both functions, so that the wait and the
 * yes-or-no answer must agree.
 */
import { expect, test } from 'vitest';
import {
  isWithinTransferWindow,
  millisecondsUntilTransferWindow,
  type TransferWindow,
} from './transferWindow.ts';

const from = (transferWindowStartHour: number, transferWindowEndHour: number): TransferWindow => ({
  transferWindowStartHour,
  transferWindowEndHour,
});

test.each<[TransferWindow, string, string]>([
  [from(9, 17), '17:00', '16:00'],
  [from(9, 17), '08:59', '00:01'],
  [from(9, 17), '09:00', '00:00'],
  [from(22, 6), '21:30', '00:30'],
  [from(22, 6), '05:59', '00:00'],
  [from(22, 6), '06:30', '15:30'],
  [from(5, 5), '04:00', '00:00'],
  [{ transferWindowEndHour: 5 }, '07:00', '00:00'],
])('%o: at %s it begins in %s', (window, time, expected) => {
  // Without a zone suffix the string is read as local time, which is what `getHours` compares.
  const now = new Date(`2027-06-01T${time}:00`);
  const [hours = 0, minutes = 0] = expected.split(':').map(Number);
  // '15:30' becomes 930 minutes, or 55,800,000 ms: from 06:30 to 22:00 on the same day.
  expect(millisecondsUntilTransferWindow(window, now)).toBe((hours * 60 + minutes) * 60_000);
  expect(isWithinTransferWindow(window, now)).toBe(expected === '00:00');
});
