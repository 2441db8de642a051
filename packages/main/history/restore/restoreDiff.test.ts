import type { DeleteMarkerEntry, ObjectVersion } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { foldVersionsIntoSnapshot, type VersionSnapshot } from '../snapshot/versionSnapshot.ts';
import { diffSnapshotToCurrent } from './restoreDiff.ts';
import { daysUntilOblivion, removalOf, type VersionRemoval } from './versionRemovals.ts';

const day = 86_400_000;
const today = Date.parse('2026-06-30T12:00:00Z');
const moment = today - 50 * day;

/** "v2 60 photo": the version v2, written 60 days ago with that content. "d…" and "null-d" are delete markers; newest first. */
function diff(key: string, history: string[], removals: VersionRemoval[] = []) {
  const keys: VersionSnapshot['keys'] = new Map();
  const [Versions, DeleteMarkers]: [ObjectVersion[], DeleteMarkerEntry[]] = [[], []];
  for (const [index, text] of history.entries()) {
    const [id = '', days, content] = text.split(' ');
    const entry = {
      Key: key,
      VersionId: id.startsWith('null') ? 'null' : id,
      LastModified: new Date(today - Number(days) * day),
      IsLatest: index === 0,
    };
    if (/^(null-)?d/.test(id)) DeleteMarkers.push(entry);
    else Versions.push({ ...entry, ETag: `"${content ?? id}"`, Size: content?.length ?? 0 });
  }
  foldVersionsIntoSnapshot(keys, { Versions, DeleteMarkers }, moment);
  return diffSnapshotToCurrent({ keys }, removals, today);
}

const nothing = { unchanged: 0, unchangedFolderMarkers: 0, alreadyAbsent: 0 };

test.each<[what: string, history: string[], due: object, key?: string]>([
  ['untouched', ['v1 60'], { unchanged: 1 }],
  ['an untouched folder marker', ['v1 60'], { unchangedFolderMarkers: 1 }, 'folder/'],
  ['untouched, with content and the name of a folder', ['v1 60 text'], { unchanged: 1 }, 'folder/'],
  [
    'changed',
    ['v2 40 new', 'v1 60 old'],
    { toRestore: [{ versionId: 'v1', size: 3, hasSameContent: false }] },
  ],
  ['brought back before', ['v3 1 old', 'v2 40 new', 'v1 60 old'], { toRestore: [{ hasSameContent: true }] }],
  ['deleted', ['d2 40', 'v1 60 old'], { toRestore: [{ versionId: 'v1', hasSameContent: false }] }],
  ['added', ['v1 40'], { toDelete: [{ now: { versionId: 'v1' } }] }],
  ['added, and deleted by a restore', ['d2 1', 'v1 40'], { alreadyAbsent: 1 }],
  [
    'deleted then, and written anew',
    ['v3 40', 'd2 60', 'v1 70'],
    { toDelete: [{ now: { versionId: 'v3' } }] },
  ],
  ['deleted then and now', ['d2 60', 'v1 70'], { alreadyAbsent: 1 }],
  // Whatever was there at the moment may have been replaced for good.
  ['written since without versions', ['null 40'], { overwritten: ['a'] }],
  ['written since without versions, too', ['v2 30', 'null 40'], { overwritten: ['a'] }],
  ['deleted since without versions', ['null-d 40'], { overwritten: ['a'] }],
  [
    'written since without versions, though there is an older one',
    ['null 40', 'v1 60'],
    { toRestore: [{ versionId: 'v1' }], outdated: ['a'] },
  ],
  ['written without versions before', ['v2 40', 'null 60'], { toRestore: [{ versionId: 'null' }] }],
])('what is due for a key that was %s', async (_, history, due, key = 'a') => {
  const empty = { toRestore: [], toDelete: [], outdated: [], overwritten: [], uncertain: { keys: [] } };
  expect(await diff(key, history)).toMatchObject({ ...nothing, ...empty, ...due });
});

test.each<[what: string, afterDays: number | undefined, history: string[], ...rules: VersionRemoval[]]>([
  ['its oldest entry is as old as the rule', 30, ['v1 31'], { prefix: 'a/', afterDays: 30 }],
  ['it is deleted now', 30, ['d1 31'], { prefix: 'a/', afterDays: 30 }],
  ['it is not as old yet', undefined, ['v1 29'], { prefix: '', afterDays: 30 }],
  ['the rule is for other keys', undefined, ['v1 31'], { prefix: 'b/', afterDays: 30 }],
  ['the shortest rule counts', 7, ['v1 31'], { prefix: '', afterDays: 30 }, { prefix: '', afterDays: 7 }],
  [
    'a deletion from before the moment is known',
    undefined,
    ['v2 31', 'd1 60'],
    { prefix: '', afterDays: 30 },
  ],
])('a key may have existed all the same: %s', async (_, afterDays, history, ...rules) => {
  const { toDelete, uncertain } = await diff('a/b', history, rules);
  expect(toDelete).toHaveLength(afterDays ? 0 : 1);
  expect(uncertain).toEqual({
    keys: afterDays ? ['a/b'] : [],
    afterDays: afterDays ?? Number.POSITIVE_INFINITY,
  });
});

test('only enabled rules for old versions count, whatever their tags and sizes', () => {
  const NoncurrentVersionExpiration = { NoncurrentDays: 3, NewerNoncurrentVersions: 2 };
  const And = { Prefix: 'a/', Tags: [{ Key: 'k', Value: 'v' }], ObjectSizeGreaterThan: 5 };
  expect([
    removalOf({ Status: 'Enabled', Filter: { And }, NoncurrentVersionExpiration }),
    removalOf({ Status: 'Enabled', Prefix: 'b/', NoncurrentVersionExpiration }),
    removalOf({ Status: 'Disabled', Filter: {}, NoncurrentVersionExpiration }),
    removalOf({ Status: 'Enabled', Filter: {}, Expiration: { Days: 1 } }),
  ]).toEqual([[{ prefix: 'a/', afterDays: 3 }], [{ prefix: 'b/', afterDays: 3 }], [], []]);
});

test.each([
  ['', 'a/', 31, 30],
  ['a/b/', 'a/', 31, 30],
  ['a/', 'a/', 29, undefined],
  ['b/', 'a/', 31, undefined],
])(
  'a deleted object in "%s" may be forgotten by a rule for "%s" after %d days',
  (scope, prefix, age, days) => {
    expect(daysUntilOblivion([{ prefix, afterDays: 30 }], scope, age * day)).toBe(days);
  },
);
