/*
 * Checks when a push has to wait for the user's consent. The table covers the decision about a
 * single plan from its counts; the later tests call one gate repeatedly, because its answer also
 * depends on the plans and consents before. In them, undefined from park() means that the push may
 * go on, and an object that it is held.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { expect, test } from 'vitest';
import type { PushPlan } from '../plan/planPush.ts';
import { ConfirmationGate, shouldRequireSyncConfirmation } from './confirmationGate.ts';

// Ten deletions count as catastrophic from half of the cache on: 10 of 20 do, 10 of 21 do not.
// Below ten, 9 of 18 pass, but 3 of 3 leave nothing. This reason comes before the preview.
test.each([
  [{ deletes: 10, cacheSize: 20 }, false, 'catastrophic-delete'],
  [{ deletes: 10, cacheSize: 21 }, false, undefined],
  [{ deletes: 9, cacheSize: 18 }, false, undefined],
  [{ deletes: 3, cacheSize: 3 }, false, 'catastrophic-delete'],
  [{ deletes: 2, cacheSize: 3 }, false, undefined],
  [{ uploads: 5 }, false, undefined],
  [{ uploads: 5 }, true, 'preview-required'],
  [{ renames: 1, cacheSize: 7 }, true, 'preview-required'],
  [{ cacheSize: 7 }, true, undefined],
  [{ deletes: 3, cacheSize: 3 }, true, 'catastrophic-delete'],
])('%o, with preview: %s: %s', (changes, isPreviewRequired, reason) => {
  const none = { uploads: 0, renames: 0, deletes: 0, cacheSize: 0 };
  expect(shouldRequireSyncConfirmation({ ...none, ...changes }, isPreviewRequired)).toBe(reason);
});

const profile = { id: 'photos' } as FolderSyncProfile;
/**
 * Without a cacheSize the plan deletes all that is cached.
 */
const planDeleting = (paths: string[], cacheSize = paths.length): PushPlan => ({
  uploads: [],
  renames: [],
  markers: [],
  deletions: paths.map((relPath) => ({ relPath, cached: { size: 1, mtimeMs: 1, md5: relPath } })),
  cacheSize,
  refreshed: [],
  forgotten: [],
  locked: [],
});

test('a folder that is emptied bit by bit waits for the user, too', () => {
  const gate = new ConfirmationGate();
  const some = ['a', 'b', 'c', 'd'];
  expect(gate.park(profile, planDeleting(some, 20))).toBeUndefined();
  expect(gate.park(profile, planDeleting(some, 16))).toBeUndefined();
  // No plan is large by itself, but 4 + 4 + 4 make 12 of the first 20.
  expect(gate.park(profile, planDeleting(some, 12))).toMatchObject({
    summary: { deletes: 4, cacheSize: 12 },
  });
  gate.confirm('photos');
  expect(gate.park(profile, planDeleting(some, 12))).toBeUndefined();
  // Passes although 4 of 8 are half: what was deleted before the consent does not add up with it.
  expect(gate.park(profile, planDeleting(some, 8))).toBeUndefined();
});

test('a consent counts for what the user has seen, and once', () => {
  const gate = new ConfirmationGate();
  const deleting = (...paths: string[]) => planDeleting(paths);

  expect(gate.confirm('photos')).toBe(false);
  expect(gate.park(profile, deleting('a', 'b'))).toMatchObject({ isRepeated: false });
  expect(gate.park(profile, deleting('a', 'b'))).toMatchObject({ isRepeated: true });
  expect(gate.summaries).toMatchObject([{ deletes: 2, sampleDeletes: ['a', 'b'] }]);

  // The drive was pulled out after the consent.
  expect(gate.confirm('photos')).toBe(true);
  // The consent was for 'a' and 'b', so 'c' has the plan held again, as a new one.
  expect(gate.park(profile, deleting('a', 'b', 'c'))).toMatchObject({ isRepeated: false });

  expect(gate.confirm('photos')).toBe(true);
  // Part of what was approved is covered, too, but this uses the consent up.
  expect(gate.park(profile, deleting('a', 'c'))).toBeUndefined();
  expect(gate.park(profile, deleting('a', 'c'))).toMatchObject({ isRepeated: false });
});
