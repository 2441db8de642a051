/*
 * Checks into which part of a restore plan a key falls, and how lifecycle rules bear on that.
 * Short history strings are turned into a page of versions and delete markers, folded into a
 * snapshot at a fixed moment and compared with the present. The later tests take the rules by
 * themselves: how a lifecycle rule is read, and after how many days it can leave no trace of a
 * deleted object. All ages count back from one fixed day, so the results do not depend on the
 * clock.
 */
import type { DeleteMarkerEntry, ObjectVersion } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { foldVersionsIntoSnapshot, type VersionSnapshot } from '../snapshot/versionSnapshot.ts';
import { diffSnapshotToCurrent } from './restoreDiff.ts';
import { daysUntilOblivion, removalOf, type VersionRemoval } from './versionRemovals.ts';

const day = 86_400_000;
const today = Date.parse('2026-06-30T12:00:00Z');
/**
 * Entries of 60 or 70 days lie before this moment, entries of 40 days or less after it.
 */
const moment = today - 50 * day;

/** "v2 60 photo": the version v2, written 60 days ago with that content. "d…" and "null-d" are delete markers; newest first. */
function diff(key: string, history: string[], removals: VersionRemoval[] = []) {
  const keys: VersionSnapshot['keys'] = new Map();
  const [Versions, DeleteMarkers]: [ObjectVersion[], DeleteMarkerEntry[]] = [[], []];
  for (const [index, text] of history.entries()) {
    const [id = '', days, content] = text.split(' ');
    // Without content the id stands in for the ETag and the size is 0, so "v1 60" under "folder/"
    // counts as a folder marker, while "v1 60 text" has size 4 and does not. "v3 1 old" and "v1 60
    // old" share ETag and size, which makes them the same content.
    const entry = {
      Key: key,
      VersionId: id.startsWith('null') ? 'null' : id,
      LastModified: new Date(today - Number(days) * day),
      IsLatest: index === 0,
    };
    if (/^(null-)?d/.test(id)) DeleteMarkers.push(entry);
    else Versions.push({ ...entry, ETag: `"${content ?? id}"`, Size: content?.length ?? 0 });
  }
  // Fills the map in place, so it has to run before the comparison reads the keys.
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
  // A case names only what it expects to differ. toMatchObject passes over fields that are not
  // named, so the zeros and empty lists are spread in first: a key that also landed in a second
  // list or counter would fail.
  const empty = { toRestore: [], toDelete: [], outdated: [], overwritten: [], uncertain: [] };
  expect(await diff(key, history)).toMatchObject({ ...nothing, ...empty, ...due });
});

test.each<[what: string, isUncertain: boolean, prefix: string, history: string[]]>([
  ['its oldest entry is as old as the rule', true, 'a/', ['v1 31']],
  ['it is deleted now', true, 'a/', ['d1 31']],
  ['it is not as old yet', false, '', ['v1 29']],
  ['the rule is for other keys', false, 'b/', ['v1 31']],
  ['a deletion from before the moment is known', false, '', ['v2 31', 'd1 60']],
])('a key may have existed all the same: %s', async (_, isUncertain, prefix, history) => {
  // The rule takes effect after 30 days. An oldest entry of 31 days may have had a predecessor
  // that is removed by now; at 29 days such a predecessor would still be listed, so the key is
  // known to be new.
  const { toDelete, uncertain } = await diff('a/b', history, [{ prefix, afterDays: 30 }]);
  expect([toDelete.length, uncertain]).toEqual(isUncertain ? [0, ['a/b']] : [1, []]);
});

test('only enabled rules for old versions count, whatever their tags and sizes', () => {
  // Only the days reach the result: the number of newer versions to keep is dropped, like the tags
  // and the size below.
  const NoncurrentVersionExpiration = { NoncurrentDays: 3, NewerNoncurrentVersions: 2 };
  const And = { Prefix: 'a/', Tags: [{ Key: 'k', Value: 'v' }], ObjectSizeGreaterThan: 5 };
  expect([
    removalOf({ Status: 'Enabled', Filter: { And }, NoncurrentVersionExpiration }),
    removalOf({ Status: 'Enabled', Prefix: 'b/', NoncurrentVersionExpiration }),
    removalOf({ Status: 'Disabled', Filter: {}, NoncurrentVersionExpiration }),
    removalOf({ Status: 'Enabled', Filter: {}, Expiration: { Days: 1 } }),
  ]).toEqual([[{ prefix: 'a/', afterDays: 3 }], [{ prefix: 'b/', afterDays: 3 }], [], []]);
});

// A rule counts when its prefix contains the scope or lies within it. The empty scope meets both
// rules and gets the smaller number, 20; "a/b/" meets only "a/" and gets 30. At 29 days the rule
// of 30 has not taken effect yet, hence nothing.
test.each([
  ['', 31, 20],
  ['a/b/', 31, 30],
  ['a/', 29, undefined],
  ['c/', 31, undefined],
])('a deleted object in "%s" may be forgotten after %d days', (scope, age, days) => {
  const removals = [
    { prefix: 'a/', afterDays: 30 },
    { prefix: 'b/', afterDays: 20 },
  ];
  expect(daysUntilOblivion(removals, scope, age * day)).toBe(days);
});
