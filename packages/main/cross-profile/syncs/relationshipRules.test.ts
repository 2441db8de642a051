/*
 * Checks how the input for a sync turns into a stored relationship, which input is refused, and
 * which pairs of schedules may not exist side by side. The cases build on one input and one fixed
 * time and lay their own changes over them, so the expected times and limits can be worked out by
 * hand.
 */
import type {
  CrossProfileSyncInput,
  CrossProfileSyncRelationship,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { expect, test } from 'vitest';
import { buildRelationship, normalizePreviewProfile, refuseCircle } from './relationshipRules.ts';

/**
 * The spaces and the prefix without its slash matter: ' ada ' is expected as ada, and 'a' as a/.
 * Both sides lie in one bucket, so the prefixes alone keep them apart.
 */
const input: CrossProfileSyncInput = {
  name: ' Backup ',
  source: { accountId: ' ada ', bucket: ' photos ', prefix: 'a', region: 'eu-west-1' },
  destination: { accountId: 'ada', bucket: 'photos', prefix: 'b/' },
};
const now = new Date('2026-01-01T10:00:00Z');
/**
 * The spread is shallow: a changed destination replaces the whole side, prefix included.
 */
const save = (changes: Partial<CrossProfileSyncInput>, stored?: CrossProfileSyncRelationship) =>
  buildRelationship({ ...input, ...changes }, stored, now);

test('what is left out is as usual, and later as it was stored', () => {
  const first = save({ mode: 'mirror' });
  expect(first).toMatchObject({
    id: expect.stringMatching(/^sync_[\da-f-]{36}$/),
    name: 'Backup',
    source: { accountId: 'ada', bucket: 'photos', prefix: 'a/', region: 'eu-west-1' },
    strategy: 'auto',
    comparisonMode: 'fast',
    transferOptions: {},
    enabled: false,
    scheduleMinutes: undefined,
    nextRunAt: undefined,
    deletePolicy: { enabled: false, maxDeletesPerRun: 1000, maxDeletePercentage: 20 },
    maxObjectsPerRun: 250_000,
  });
  // The stored policy is switched on while the input says nothing of it, so the permission to
  // delete has to come from what is stored.
  const edited = save(
    { mode: 'mirror', enabled: true, scheduleMinutes: 60, comparisonMode: 'verified', strategy: 'relay' },
    { ...first, lastRunId: 'run', deletePolicy: { ...first.deletePolicy, enabled: true } },
  );
  expect(edited).toMatchObject({ id: first.id, lastRunId: 'run', nextRunAt: '2026-01-01T11:00:00.000Z' });
  expect(save({ mode: 'mirror' }, edited)).toEqual(edited);
});

// 5 minutes are raised to 15, 20,000 are lowered to 10,080, and what is no number falls back to
// 60. Half a deletion becomes 1, while a percentage keeps its fraction. In the last row the mode
// is update, so deletions are switched off although they were asked for.
test.each<[Partial<CrossProfileSyncInput>, Partial<CrossProfileSyncRelationship>]>([
  [{ scheduleMinutes: 5 }, { scheduleMinutes: 15 }],
  [{ scheduleMinutes: 20_000 }, { scheduleMinutes: 10_080 }],
  [{ scheduleMinutes: Number.NaN }, { scheduleMinutes: 60 }],
  [{ maxObjectsPerRun: 500 }, { maxObjectsPerRun: 1000 }],
  [
    { mode: 'mirror', deletePolicy: { enabled: true, maxDeletesPerRun: 0.5, maxDeletePercentage: 0.05 } },
    { deletePolicy: { enabled: true, maxDeletesPerRun: 1, maxDeletePercentage: 0.1 } },
  ],
  [
    { mode: 'update', deletePolicy: { enabled: true, maxDeletePercentage: 55.5 } },
    { deletePolicy: { enabled: false, maxDeletesPerRun: 1000, maxDeletePercentage: 55.5 } },
  ],
])('%j is stored as %j', (changes, stored) => {
  expect(save(changes)).toMatchObject(stored);
});

const within = (prefix: string) => ({ destination: { accountId: 'ada', bucket: 'photos', prefix } });
// a/b lies within a/, and the empty prefix is the whole bucket. An é takes two bytes in UTF-8, so
// 513 of them make 1,026.
test.each<[Partial<CrossProfileSyncInput>, string]>([
  [{ name: ' ' }, 'A sync relationship name is required.'],
  [within('a/b'), 'Source and destination prefixes in the same bucket must not overlap.'],
  [within(''), 'Source and destination prefixes in the same bucket must not overlap.'],
  [within('é'.repeat(513)), 'S3 prefixes cannot exceed 1,024 UTF-8 bytes.'],
  [{ destination: { accountId: '', bucket: 'photos' } }, 'Select both source and destination profiles.'],
  [{ destination: { accountId: 'ada', bucket: 'a b' } }, 'A valid S3 bucket name is required.'],
  [
    { strategy: 'managed' as never },
    'Persistent sync supports auto, direct, or relay transfers. S3 Batch Operations requires a separate reviewed manifest job.',
  ],
])('refuses %j', (changes, message) => {
  expect(() => save(changes)).toThrow(message);
});

test('no two schedules lead both ways where one deletes', () => {
  const schedule = { enabled: true, scheduleMinutes: 60 };
  const mirror = { ...schedule, mode: 'mirror', deletePolicy: { enabled: true } } as const;
  const back = { source: input.destination, destination: input.source };
  const there = save(mirror);
  expect(() => refuseCircle(save({ ...schedule, ...back }), [there])).toThrow('“Backup” runs the other way');
  expect(() => refuseCircle(save({ ...mirror, ...back }), [save(schedule)])).toThrow('runs the other way');
  // These three must not throw: one has no schedule, in one pair neither deletes, and the last
  // runs in the same direction.
  refuseCircle(save({ ...mirror, ...back, enabled: false }), [there]);
  refuseCircle(save({ ...schedule, ...back }), [save(schedule)]);
  refuseCircle(save({ ...mirror, name: 'Again' }), [there]);
});

test('accepts the same place under another account, and a preview that is not complete', () => {
  // Both places are a/ in photos, but the accounts differ.
  expect(save({ destination: { ...input.source, accountId: 'bob' } }).destination.prefix).toBe('a/');
  const { name: _, ...unnamed } = input;
  expect(normalizePreviewProfile(unnamed)).toMatchObject({ id: 'preview', name: 'Preview', mode: 'update' });
});
