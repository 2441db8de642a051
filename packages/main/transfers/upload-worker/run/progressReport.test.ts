/*
 * Drives ProgressReport with fake timers and collects what it posts: first the estimate that moves
 * by itself, then throttled real progress, then the delayed report of a file sent whole.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { ProgressReport } from './progressReport.ts';

const MB = 1_000_000;
let posted: Parameters<ConstructorParameters<typeof ProgressReport>[0]>[0][];
let report: ProgressReport;

beforeEach(() => {
  vi.useFakeTimers();
  posted = [];
  report = new ProgressReport((progress) => posted.push(progress));
});
afterEach(() => void vi.useRealTimers());

it('estimates until bytes flow', () => {
  report.prepare(100 * MB);
  vi.advanceTimersByTime(40_000);
  const percents = posted.map(({ transferredBytes }) => transferredBytes / MB);
  // Each 800 ms tick adds a tenth of the gap to 95: 5 + 9 = 14, then 14 + 8.1 = 22.1.
  expect(percents.slice(0, 5)).toEqual([5, 14, 22.1, 29.39, 35.951]);
  // Steps never shrink below 0.5, so the estimate passes 95 once, from 94.79 to 95.29, and stays
  // there.
  expect(percents.at(-1)).toBeCloseTo(95.29, 2);
  expect(posted[1]).toMatchObject({ statusMessage: 'Calculating checksums...', isPseudoProgress: true });
  expect(posted.at(-1)?.statusMessage).toBe('Finalizing upload preparation...');

  posted.length = 0;
  report.real(MB / 2, 100 * MB);
  report.real(MB, 100 * MB);
  // This replaces the pending 1 MB report, so only 2 MB is posted when the 200 ms are over.
  report.real(2 * MB, 100 * MB);
  vi.advanceTimersByTime(800);
  const real = { totalBytes: 100 * MB, isPseudoProgress: false };
  expect(posted).toEqual([
    { ...real, transferredBytes: MB / 2, statusMessage: 'Uploading...' },
    { ...real, transferredBytes: 2 * MB },
  ]);
});

it('says nothing of a small file that is done in a moment', () => {
  report.sendWhole(5);
  report.stop();
  vi.advanceTimersByTime(1000);
  expect(posted).toEqual([]);
  report.sendWhole(5);
  vi.advanceTimersByTime(1000);
  expect(posted).toEqual([{ transferredBytes: 5, totalBytes: 5, isPseudoProgress: false }]);
});
