/*
 * Checks the two ends of an upload's life in the list, without rendering anything. Progress
 * reports are folded into a row by `withProgress`, which gets the time as a plain number, so no
 * clock has to be faked. Results are counted by `countEnds`, and `describeRequestEnd` words the
 * notice from those counts.
 */
import { countEnds } from '@corvane/bridge/transfers/uploadEnd.ts';
import type { UploadProgress, UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import { expect, test } from 'vitest';
import { describeRequestEnd } from './describeRequestEnd.ts';
import { newUploadRow, withProgress } from './uploadRow.ts';

const progress: UploadProgress = {
  s3Key: 'a/b.bin',
  filePath: '/b.bin',
  transferredBytes: 0,
  totalBytes: 1000,
};

// A message alone makes a row pending only while no byte of a known total has moved. Once bytes
// have moved, the wording decides: "Preparing the file" still waits, "still preparing" does not.
test.each([
  ['uploading', {}],
  ['uploading', { transferredBytes: 1, statusMessage: 'Sending part 1' }],
  ['uploading', { totalBytes: 0, statusMessage: 'Sending' }],
  ['pending', { statusMessage: 'Sending' }],
  ['pending', { transferredBytes: 10, statusMessage: 'Preparing the file' }],
  ['uploading', { transferredBytes: 10, statusMessage: 'still preparing' }],
])('an upload is %s after %o', (status, news) =>
  expect(withProgress(newUploadRow('a/b.bin'), { ...progress, ...news }, 0).status).toBe(status),
);

test('speed and time left come from real progress, and neither is made up while nothing can move', () => {
  let row = newUploadRow('a/b.bin');
  // Each call builds on the row that the last one left, so the order and times of the calls below
  // matter.
  const after = (at: number, transferredBytes: number, news: Partial<UploadProgress> = {}) => {
    row = withProgress(row, { ...progress, transferredBytes, ...news }, at);
    return [row.speedBps, row.etaMs];
  };
  expect(after(0, 0)).toEqual([0, undefined]);
  // 200 bytes in one second, and the 800 left take four more.
  expect(after(1000, 200)).toEqual([200, 4000]);
  expect(after(1500, 900, { isPseudoProgress: true })).toEqual([0, undefined]);
  // Measured from the 200 real bytes at 1000 ms; counting from the made-up 900 would go backwards.
  expect(after(2000, 400)).toEqual([200, 3000]);
  expect(after(3000, 400, { statusMessage: 'Waiting for the network…' })).toEqual([0, undefined]);
  // An hour later it goes on as fast as before.
  expect(after(3_600_000, 400)).toEqual([0, undefined]);
  // 200 bytes since the report one second ago; averaged over the idle hour, the speed would be
  // almost nothing.
  expect(after(3_601_000, 600)).toEqual([200, 2000]);
  expect(row).toMatchObject({ fileName: 'b.bin', progressPercent: 60, startedAt: 0 });

  // The source of an upload from the web comes faster than it is sent on.
  const statusMessage = 'Downloading source URL…';
  after(4_000_000, 0, { statusMessage });
  after(4_001_000, 500, { statusMessage });
  // The download has a speed, but says nothing about when the sending will end.
  expect(after(4_002_000, 1000, { statusMessage })).toEqual([500, undefined]);
  // Sending starts again from zero bytes, so the download's 500 bytes per second must not carry
  // over.
  expect(after(4_003_000, 0)).toEqual([0, undefined]);
  after(4_004_000, 100);
  expect(after(4_005_000, 200)).toEqual([100, 8000]);
});

const done: UploadResult = { s3Key: 'a', success: true };
const kept: UploadResult = { s3Key: 'b', success: true, skipped: true };
/**
 * The full stop is there to show that the notice does not double it.
 */
const failed: UploadResult = { s3Key: 'c', success: false, error: 'Access denied.' };
const refused: UploadResult = { s3Key: 'f', success: false, error: 'HTTP 404 Not Found: Check the URL.' };
const paused: UploadResult = { s3Key: 'd', success: false, paused: true, error: 'Upload paused by user' };
/**
 * It has the same fields as a failure, so only the error text can make it count as cancelled.
 */
const canceled: UploadResult = { s3Key: 'e', success: false, error: 'Upload canceled by user' };

// An undefined title means that no notice is expected.
test.each<[results: UploadResult[], title: string | undefined, message?: string]>([
  [[done, done], 'All Done', 'All files uploaded.'],
  [[done, kept], 'All Done', 'Files that were there already were not replaced.'],
  [[kept], 'Nothing uploaded', 'All files were there already, and were not replaced.'],
  [
    [done, done, failed, paused],
    'Upload Incomplete',
    '2 done, 1 failed, 1 paused. Send the rest from the upload list.',
  ],
  [[done, canceled, kept], 'Upload Incomplete', '1 done, 1 cancelled. Send the rest from the upload list.'],
  [[failed], 'Upload Failed', 'Access denied. Check the source and retry from the upload list.'],
  [[refused], 'Upload Failed', 'HTTP 404 Not Found: Check the URL.'],
  [[failed, failed], 'Upload Failed', 'All uploads failed. Check the upload list for details and retry.'],
  [
    [failed, failed, canceled],
    'Upload Failed',
    '2 failed, 1 cancelled. Check the upload list for details and retry.',
  ],
  [[paused, canceled], undefined],
  [[], undefined],
])('the end of %j is told as "%s"', (results, title, message) => {
  const outcome = { overallSuccess: false, results, counts: countEnds(results) };
  const notice = describeRequestEnd(outcome, false);
  expect([notice?.title, notice?.message]).toEqual([title, message]);
  // Nothing is "all done" while others still run.
  expect(describeRequestEnd(outcome, true)).toEqual(title === 'All Done' ? undefined : notice);
  // Whoever has stopped the rest knows; of failures he does not.
  const hasFailures = results.some((result) => result === failed || result === refused);
  // A stop silences `[done, canceled, kept]`, but not `[done, done, failed, paused]`. Failures are
  // found by comparing with the fixtures themselves, so a new failing one has to be added to
  // `hasFailures`.
  const whenStopped = describeRequestEnd({ ...outcome, isStopped: true }, false);
  expect(whenStopped).toEqual(hasFailures ? notice : undefined);
});
