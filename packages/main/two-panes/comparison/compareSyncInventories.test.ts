/*
 * Tests the way from items to actions: they are indexed into inventories, compared into rows, and
 * the rows made into a plan. The first test goes through the evidence that decides a pair, from
 * SHA-256 over MD5 and size to times. The second puts the same rows through both modes, and the
 * last looks at paths that collide within one side or differ in case between the sides.
 */
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { expect, test } from 'vitest';
import { buildSyncPlan } from './buildSyncPlan.ts';
import { compareSyncInventories } from './compareSyncInventories.ts';
import { indexSyncItems } from './inventories/indexSyncItems.ts';

/**
 * Items have equal sizes unless a case says otherwise, so each case needs to name only what it is
 * about.
 */
const item = (relativePath: string, more: Partial<SyncItem> = {}): SyncItem => ({
  relativePath,
  realName: relativePath,
  size: 5,
  ...more,
});

const compare = (source: SyncItem[], target: SyncItem[]) =>
  compareSyncInventories(indexSyncItems('Source', source, false), indexSyncItems('Target', target, false));

const at = (seconds: number) => new Date(Date.UTC(2026, 0) + 1000 * seconds).toISOString();
/**
 * Both have the 32 hexadecimal digits of an MD5. The second consists of letters, so that writing
 * it in capitals really changes it.
 */
const [one, other] = ['0'.repeat(32), 'f'.repeat(32)];

// Each case gives what the source and the target have beyond the defaults, then the status and
// checksum. Two seconds between the times still match and 2.5 do not. In the late upload, the
// object's 99 gives way to its content time of 0, so the source with 60 is newer.
test.each<[string, Partial<SyncItem>, Partial<SyncItem>, string, string]>([
  ['equal content', { checksumSha256: 'a' }, { checksumSha256: 'a', size: 5 }, 'match', 'verified'],
  [
    'other content',
    { checksumSha256: 'a', md5: one },
    { checksumSha256: 'b', md5: one },
    'different',
    'different',
  ],
  [
    'an equal MD5',
    { md5: other, modifiedAt: at(0) },
    { eTag: `"${other.toUpperCase()}"`, modifiedAt: at(9999) },
    'match',
    'verified',
  ],
  ['an equal MD5 of another size', { md5: one, size: 4 }, { eTag: one }, 'different', 'unavailable'],
  [
    'an ETag of parts',
    { md5: one, modifiedAt: at(0) },
    { eTag: `"${one}-2"`, modifiedAt: at(1.5) },
    'match',
    'metadata-only',
  ],
  [
    'another MD5 at the same time',
    { md5: one, modifiedAt: at(0) },
    { md5: other, modifiedAt: at(0) },
    'different',
    'different',
  ],
  [
    'another MD5 later',
    { md5: one, modifiedAt: at(3) },
    { md5: other, modifiedAt: at(0) },
    'source-newer',
    'different',
  ],
  ['two seconds', { modifiedAt: at(0) }, { modifiedAt: at(2) }, 'match', 'metadata-only'],
  ['more than that', { modifiedAt: at(0) }, { modifiedAt: at(2.5) }, 'target-newer', 'unavailable'],
  [
    'a late upload of old content',
    { modifiedAt: at(60) },
    { modifiedAt: at(99), contentModifiedAt: at(0) },
    'source-newer',
    'unavailable',
  ],
  [
    'another size within a second',
    { modifiedAt: at(0) },
    { modifiedAt: at(1), size: 6 },
    'different',
    'unavailable',
  ],
  ['no time', { modifiedAt: at(0) }, {}, 'different', 'unavailable'],
])('%s', (_, source, target, status, checksum) => {
  expect(compare([item('a', source)], [item('a', target)])).toMatchObject([{ status, checksum }]);
});

test('an update only brings files, and a mirror makes both sides equal', () => {
  // The sizes 5 and 7 show which side an action takes its size from. For "é other", the skipped
  // action has the target's 5, and the copy has the source's 7.
  const [old, recent, sized] = [{ modifiedAt: at(0) }, { modifiedAt: at(60) }, { size: 7 }];
  const source = [
    item('b new'),
    item('c newer', recent),
    item('D older', old),
    item('é other', sized),
    item('same', old),
  ];
  const target = [
    item('c newer', old),
    item('D older', recent),
    item('é other'),
    item('same', old),
    item('a gone', sized),
  ];
  const rows = compare(source, target);
  const actions = (mode: 'update' | 'mirror') =>
    buildSyncPlan(rows, mode).map(({ type, relativePath, reason, size }) => [
      type,
      relativePath,
      reason,
      size,
    ]);
  // "same" has no action in either mode. The rest come in the order of their names without regard
  // to case, with "D older" after "c newer".
  expect(actions('update')).toEqual([
    ['skip', 'a gone', 'update preserves target-only files', 7],
    ['copy', 'b new', 'source-only', 5],
    ['copy', 'c newer', 'source-newer', 5],
    ['skip', 'D older', 'target is newer', 5],
    ['skip', 'é other', 'conflict requires mirror or manual review', 5],
  ]);
  expect(actions('mirror')).toEqual([
    ['delete', 'a gone', 'not present in authoritative source', 7],
    ['copy', 'b new', 'source-only', 5],
    ['copy', 'c newer', 'source-newer', 5],
    ['copy', 'D older', 'authoritative source differs', 5],
    ['copy', 'é other', 'authoritative source differs', 7],
  ]);
});

test('two items that would be one file on the other side fail', () => {
  // Both real names lead to the path "a/b", one of them through a backslash. Keeping either would
  // silently drop the other, so indexing fails.
  const twice = [item('a/b', { realName: 'x/a/b' }), item('a/b', { realName: 'x/a\\b' })];
  expect(() => indexSyncItems('Target', twice, false)).toThrow(
    'Target contains duplicate normalized path: a/b',
  );
  // The same real name listed twice is one item and no collision.
  expect(indexSyncItems('Target', [item('a'), item('a')], false).size).toBe(1);

  const cases = [item('Readme'), item('README')];
  expect(indexSyncItems('Source', cases, false).size).toBe(2);
  expect(() => indexSyncItems('Source', cases, true)).toThrow(
    'Source contains duplicate normalized path: README, which the local folder takes for Readme',
  );
  // With case ignored on both sides, the two names make one row. It takes the source's spelling as
  // its path, and the target keeps its own real name, by which it can still be found.
  const rows = compareSyncInventories(
    indexSyncItems('Source', [item('A/b.jpg')], true),
    indexSyncItems('Target', [item('a/B.JPG')], true),
  );
  expect(rows).toMatchObject([{ relativePath: 'A/b.jpg', target: { realName: 'a/B.JPG' } }]);
});
