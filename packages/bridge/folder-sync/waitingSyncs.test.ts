/*
 * Lays each row's fields over a quiet base state and compares the whole text that comes out,
 * including the empty one.
 */
import { expect, test } from 'vitest';
import type { FolderSyncProfile } from './profile.ts';
import { describeWaitingSyncs } from './waitingSyncs.ts';

const profileOf = (id: string, more: Partial<FolderSyncProfile> = {}) =>
  ({ id, enabled: true, lastSyncStatus: 'success', ...more }) as FolderSyncProfile;
/**
 * The paused profile carries an error, so the first row's empty text also shows that disabled
 * profiles do not count as held up.
 */
const none = {
  profiles: [
    profileOf('a'),
    profileOf('b'),
    profileOf('paused', { enabled: false, lastSyncStatus: 'error' }),
  ],
  conflictCounts: [],
  plans: [],
  progress: [],
  pullProblems: [],
};
const conflictsOf = (profileId: string, total: number) => ({ profileId, total, remotelyDeleted: 0 });
/**
 * The id is enough, as the summary reads nothing else of a plan; `never` lets the partial object
 * pass for a full one.
 */
const planOf = (profileId: string) => ({ profileId }) as never;
const runOf = (profileId: string, more: object) => ({ profileId, phase: 'uploading', ...more }) as never;

test.each<[string, Partial<Parameters<typeof describeWaitingSyncs>[0]>]>([
  ['', {}],
  [
    '',
    { conflictCounts: [conflictsOf('paused', 3), conflictsOf('of others', 1)], plans: [planOf('paused')] },
  ],
  ['1 conflict to decide', { conflictCounts: [conflictsOf('a', 1), conflictsOf('b', 0)] }],
  ['1,234 conflicts to decide', { conflictCounts: [conflictsOf('a', 1000), conflictsOf('b', 234)] }],
  // A sync that deletes so much is an error, too.
  ['1 sync to approve', { plans: [planOf('a')], profiles: [profileOf('a', { lastSyncStatus: 'error' })] }],
  ['', { progress: [runOf('a', {})], pullProblems: [{ profileId: 'a', problems: [] }] }],
  ['1 folder held up', { progress: [runOf('a', { waiting: 'Waiting for the network…' })] }],
  [
    '1 conflict to decide · 2 folders held up',
    {
      profiles: [profileOf('a', { lastSyncStatus: 'error' }), profileOf('b')],
      pullProblems: [{ profileId: 'b', problems: ['Folder not found'] }],
      conflictCounts: [conflictsOf('a', 1)],
    },
  ],
])('%s', (text, known) => {
  // The spread is shallow: a row's `profiles` replaces all three base ones. In the last row 'a' is
  // held up by its error and 'b' by its pull problem, which makes 2.
  expect(describeWaitingSyncs({ ...none, ...known })).toBe(text);
});
