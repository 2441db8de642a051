/*
 * Checks versionBefore and isOnlyVersion together on small pages, since both answer what is left
 * once the latest version goes.
 */
import type { DeleteMarker, VersionPage } from '@corvane/bridge/bucket-settings/versions.ts';
import { expect, test } from 'vitest';
import { isOnlyVersion, versionBefore } from './objectHistory.ts';

/**
 * The second must be a single digit: 9 gives 10:00:09. Times in this fixed form sort correctly as
 * text.
 */
const entry = (versionId: string, second: number, key = 'a'): DeleteMarker => ({
  key,
  versionId,
  lastModified: `2026-07-31T10:00:0${second}.000Z`,
});
const latest = entry('latest', 9);
/**
 * A page cut off within key "a", so more of its versions may follow.
 */
const cut = { isTruncated: true, nextKeyMarker: 'a' };

// The key "ab" shows that keys must match as a whole, not by their beginning. Undefined with
// isOnly false means that something remains but no version can be named.
test.each<[what: string, page: Partial<VersionPage>, before: string | undefined, isOnly: boolean]>([
  ['an earlier version', { versions: [latest, entry('old', 2), entry('older', 1)] }, 'old', false],
  ['nothing but another key', { versions: [latest, entry('other', 1, 'ab')] }, undefined, true],
  [
    'a deletion after the earlier version',
    { versions: [latest, entry('old', 1)], deleteMarkers: [entry('gone', 2)] },
    undefined,
    false,
  ],
  [
    'a deletion before the earlier version',
    { versions: [latest, entry('old', 2)], deleteMarkers: [entry('gone', 1)] },
    'old',
    false,
  ],
  ['what the next page has', { versions: [latest], ...cut }, undefined, false],
  [
    'nothing, while the next page has other keys',
    { versions: [latest], ...cut, nextKeyMarker: 'b' },
    undefined,
    true,
  ],
])('a latest version leaves %s', (_, more, before, isOnly) => {
  const page = { versions: [], deleteMarkers: [], ...more };
  expect(versionBefore(page, latest)?.versionId).toBe(before);
  expect(isOnlyVersion(page, latest)).toBe(isOnly);
});
