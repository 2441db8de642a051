/*
 * Runs countStep once per row of a table and compares only what the step added to the counters.
 * Each row names just the counters that change, and all others must stay as they were; a row with
 * an empty object stands for a step that counts nothing.
 */
import { nothingCounted } from '@corvane/bridge/objects/folderMoveJob.ts';
import { expect, test } from 'vitest';
import type { MoveStep } from '../object/moveStep.ts';
import { countStep } from './countStep.ts';

const moved = { processed: 1, deleted: 1, bytesMoved: 7 };
test.each<[Omit<MoveStep, 'k'>, Partial<typeof nothingCounted>]>([
  [{ s: 'copying', e: '"e"', z: 7 }, {}],
  [{ s: 'mpu', e: '"e"', z: 7, u: 'upload' }, {}],
  [{ s: 'verified', e: '"e"', z: 7, v: 'etag' }, {}],
  [{ s: 'failed' }, {}],
  [{ s: 'done' }, { processed: 1, skipped: 1 }],
  [
    { s: 'deleted', z: 7, v: 'checksum' },
    { ...moved, copied: 1, verifiedChecksum: 1 },
  ],
  [
    { s: 'deleted', z: 7, v: 'size' },
    { ...moved, copied: 1, verifiedSize: 1 },
  ],
  [
    { s: 'deleted', z: 7, v: 'etag', a: true },
    { ...moved, alreadyAtDestination: 1, verifiedEtag: 1 },
  ],
])('%j counts as %j', (step, counted) => {
  // With counts above zero to start from, a result that lost the earlier ones would show up as a
  // negative difference, such as -3 for processed.
  const before = { ...nothingCounted, processed: 3, failed: 2 };
  const after = Object.entries(countStep(before, { k: 'a', ...step }));
  expect(Object.fromEntries(after.map(([name, count]) => [name, count - before[name as 'failed']]))).toEqual({
    ...nothingCounted,
    ...counted,
  });
});
