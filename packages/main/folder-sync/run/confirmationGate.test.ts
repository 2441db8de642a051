/*
 * Checks when a push has to wait for the user and how long a consent holds. The table gives bare
 * counts to `shouldRequireSyncConfirmation`; the second test takes one `ConfirmationGate` through
 * steps that build on each other.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { expect, test } from 'vitest';
import type { PushPlan } from '../plan/planPush.ts';
import { ConfirmationGate, shouldRequireSyncConfirmation } from './confirmationGate.ts';

// Ten deletions need a consent from half of the known files on: 10 of 20, but not 10 of 21, nor 9
// of 18. Three are enough if they are all there is. The warning of deletions goes before the
// preview, which is not asked for without changes.
test.each([
  // deletes, known files, preview, all changes
  [10, 20, false, 10, 'catastrophic-delete'],
  [10, 21, false, 10, undefined],
  [9, 18, false, 9, undefined],
  [3, 3, false, 3, 'catastrophic-delete'],
  [2, 3, false, 2, undefined],
  [0, 0, false, 5, undefined],
  [0, 0, true, 5, 'preview-required'],
  [0, 7, true, 0, undefined],
  [3, 3, true, 3, 'catastrophic-delete'],
])(
  '%i deletions of %i known files, with preview: %s, of %i changes in all: %s',
  (deletes, cacheSize, isPreviewRequired, total, reason) => {
    expect(shouldRequireSyncConfirmation({ deletes, cacheSize, isPreviewRequired, total })).toBe(reason);
  },
);

test('a consent counts for what the user has seen, and once', () => {
  const gate = new ConfirmationGate();
  const profile = { id: 'photos' } as FolderSyncProfile;
  const deleting = (...paths: string[]): PushPlan => ({
    uploads: [],
    renames: [],
    markers: [],
    deletions: paths.map((relPath) => ({ relPath, cached: { size: 1, mtimeMs: 1, md5: relPath } })),
    cacheSize: paths.length,
    refreshed: [],
    forgotten: [],
    locked: [],
  });

  // Nothing is parked yet, so there is nothing to consent to.
  expect(gate.confirm('photos')).toBe(false);
  expect(gate.park(profile, deleting('a', 'b'))).toMatchObject({ isRepeated: false });
  expect(gate.park(profile, deleting('a', 'b'))).toMatchObject({ isRepeated: true });
  expect(gate.summaries).toMatchObject([{ deletes: 2, sampleDeletes: ['a', 'b'] }]);

  // The drive was pulled out after the consent.
  expect(gate.confirm('photos')).toBe(true);
  // `c` was not among the deletions the user agreed to, so the plan is parked as a new one.
  expect(gate.park(profile, deleting('a', 'b', 'c'))).toMatchObject({ isRepeated: false });

  expect(gate.confirm('photos')).toBe(true);
  // `a` and `c` are both among the three agreed to, so the run may go on. This uses up the
  // consent: the same plan is parked again next.
  expect(gate.park(profile, deleting('a', 'c'))).toBeUndefined();
  expect(gate.park(profile, deleting('a', 'c'))).toMatchObject({ isRepeated: false });
});
