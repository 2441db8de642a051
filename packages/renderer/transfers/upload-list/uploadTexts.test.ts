/*
 * Checks the wording and the numbers by which an upload row tells of its size, speed, time left
 * and state. Tables pin the formatters at the edges of their units, the speed is fed through the
 * same two functions that `withProgress` uses, and the last table runs whole rows through both
 * describing functions.
 */
import { expect, test } from 'vitest';
import { describePace, describeUpload } from './describeUpload.ts';
import { formatUploadBytes, formatUploadDuration, formatUploadSpeed } from './uploadFormats.ts';
import { newUploadRow, type UploadRow } from './uploadRow.ts';
import { pushUploadSample, type UploadSample, uploadSpeedFromSamples } from './uploadSpeed.ts';

const KB = 1024;
const MB = 1024 * KB;

// There is no unit above YB, so 2 ** 90 stays in it as 1024.
test.each([
  [0, '0 Bytes'],
  [1023, '1023 Bytes'],
  [200 * KB, '200 KB'],
  [1.5 * MB, '1.5 MB'],
  [1.2345 * MB, '1.23 MB'],
  [2 ** 80, '1 YB'],
  [2 ** 90, '1024 YB'],
])('%s bytes read "%s"', (bytes, text) => expect(formatUploadBytes(bytes)).toBe(text));

// The decimals grow with the unit: none up to KB, one for MB, two for GB.
test.each([
  [undefined, ''],
  [0, ''],
  [-5, ''],
  [10.4, '10 B/s'],
  [1.6 * KB, '2 KB/s'],
  [33.33 * MB, '33.3 MB/s'],
  [1.5 * KB * MB, '1.50 GB/s'],
])('a speed of %s reads "%s"', (speed, text) => expect(formatUploadSpeed(speed)).toBe(text));

// Exactly 24 hours still have a text, one millisecond more has none. Rounding carries over: 59,600
// ms become 60 seconds, hence 1 min 0 sec.
test.each([
  [undefined, ''],
  [Number.POSITIVE_INFINITY, ''],
  [86_400_001, ''],
  [59_400, '59 sec'],
  [59_600, '1 min 0 sec'],
  [3_600_000, '1 hr 0 min'],
  [86_400_000, '24 hr 0 min'],
])('%s ms read "%s"', (duration, text) => expect(formatUploadDuration(duration)).toBe(text));

test('the speed is that of the newest samples, and unknown while they tell too little', () => {
  const speedAfter = (...samples: [at: number, bytes: number][]) =>
    uploadSpeedFromSamples(
      samples.reduce<readonly UploadSample[]>(
        (earlier, [at, bytes]) => pushUploadSample(earlier, { at, bytes }),
        [],
      ),
    );
  expect(speedAfter([0, 0])).toBe(0);
  // One millisecond short of the 750 that a speed needs.
  expect(speedAfter([0, 0], [749, 5000])).toBe(0);
  expect(speedAfter([0, 0], [1000, 0])).toBe(0);
  expect(speedAfter([0, 0], [1000, 5000])).toBe(5000);
  // A part that was sent again.
  expect(speedAfter([0, 4000], [500, 1000], [1000, 8000])).toBe(4000);
  // Of these 20 samples the newest 12 remain, from seconds 8 to 19: 1100 bytes in 11 seconds make
  // 100. All 20 would give about 58.
  const slowThenFast = Array.from({ length: 20 }, (_, second): [number, number] => [
    second * 1000,
    second < 8 ? 0 : (second - 8) * 100,
  ]);
  expect(speedAfter(...slowThenFast)).toBe(100);
});

test.each<[Partial<UploadRow>, text: string, pace: string]>([
  [{ status: 'pending' }, 'Waiting in queue…', ''],
  [{ status: 'uploading' }, 'Starting transfer…', ''],
  [{ status: 'uploading', transferredBytes: MB, totalBytes: 2 * MB }, '1 MB of 2 MB', ''],
  [{ status: 'uploading', transferredBytes: MB, progressPercent: 12.4 }, '12% uploaded', ''],
  [
    { status: 'uploading', statusMessage: 'Waiting for the network…', startedAt: 3000 },
    'Waiting for the network…',
    'Started 7 sec ago',
  ],
  [{ status: 'uploading', transferredBytes: 1, startedAt: 8001 }, '0% uploaded', ''],
  [{ status: 'uploading', transferredBytes: 1, speedBps: MB }, '0% uploaded', '1.0 MB/s'],
  [
    { status: 'uploading', transferredBytes: 1, speedBps: MB, etaMs: 61_000 },
    '0% uploaded',
    '1.0 MB/s • 1 min 1 sec left',
  ],
  [
    { status: 'uploading', transferredBytes: 1, speedBps: MB, etaMs: 9 },
    '0% uploaded',
    '1.0 MB/s • 1 sec left',
  ],
  [{ status: 'uploading', isPseudoProgress: true, speedBps: MB, statusMessage: 'Reading…' }, 'Reading…', ''],
  [{ status: 'completed', speedBps: MB }, 'Upload complete', ''],
  [{ status: 'skipped' }, 'Already there, not replaced', ''],
  [{ status: 'paused' }, 'Upload paused — resume when ready', ''],
  [{ status: 'canceled', errorMessage: 'Cancelled by user' }, 'Upload canceled', ''],
  [{ status: 'error' }, 'Upload failed', ''],
  [{ status: 'error', errorMessage: 'Access denied.' }, 'Access denied.', ''],
])('an upload with %o says "%s" and "%s"', (row, text, pace) => {
  const whole = { ...newUploadRow('a.txt'), ...row };
  // With the clock at 10,000, a start at 3000 reads as 7 seconds ago.
  expect([describeUpload(whole), describePace(whole, 10_000)]).toEqual([text, pace]);
});
