/*
 * Checks how the entries of a single key are folded into what it was at a moment, what it is now
 * and when it began. Each row of the table gives pages in short texts, the newest entry first;
 * `fold` turns them into pages as S3 sends them and feeds them into one map.
 */
import type { ObjectVersion } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { foldVersionsIntoSnapshot, type VersionSnapshot } from './versionSnapshot.ts';

const moment = Date.parse('2026-03-01T12:00:00Z');

/** "v2 -1 latest": the version v2, written a second before the moment. "d…" is a delete marker. */
function fold(...pages: string[][]) {
  const keys: VersionSnapshot['keys'] = new Map();
  for (const page of pages) {
    const entries = page.map((text): ObjectVersion => {
      const [VersionId, seconds, latest] = text.split(' ');
      // The text '0' is truthy and gives the moment itself. Without seconds there is no date.
      const LastModified = seconds ? new Date(moment + Number(seconds) * 1000) : undefined;
      return { Key: 'a', VersionId, LastModified, IsLatest: !!latest };
    });
    const isMarker = ({ VersionId }: ObjectVersion) => VersionId!.startsWith('d');
    // S3 names versions and markers in separate lists, so their order relative to each other is
    // lost, as it is here.
    const [Versions, DeleteMarkers] = [entries.filter((entry) => !isMarker(entry)), entries.filter(isMarker)];
    foldVersionsIntoSnapshot(keys, { Versions, DeleteMarkers }, moment);
  }
  return keys.get('a')!;
}

// In the row with 'd2 -1' and 'v1 -1' after v3, v1 is folded first, and d2 would have to be
// strictly newer to replace it.
test.each<[what: string, then: string | undefined, ...pages: string[][]]>([
  ['what was written at the moment', 'v2', ['v3 1 latest', 'v2 0', 'v1 -1']],
  ['nothing, of a key that came later', undefined, ['v1 1 latest']],
  ['a deletion', 'd2', ['v3 9 latest', 'd2 -1', 'v1 -2']],
  ['the newer version of the same second', 'v2', ['v3 9 latest', 'v2 -1', 'v1 -1']],
  ['a version rather than a delete marker of the same second', 'v1', ['v3 9 latest', 'd2 -1', 'v1 -1']],
  ['but not where the marker is the latest', 'd2', ['d2 -1 latest', 'v1 -1']],
  ['nor where it came on the page before', 'd2', ['v3 9 latest', 'd2 -1'], ['v1 -1']],
  ['a version that is the latest of its second', 'v2', ['v2 -1 latest', 'd1 -1']],
  ['the latest, though its upload in parts began before another one', 'v2', ['v2 -9 latest', 'v1 -1']],
  ['the same with a deletion', 'v2', ['v2 -9 latest', 'd1 -1']],
  ['the newer version, though its upload began before', 'v2', ['v3 9 latest', 'v2 -9', 'v1 -1']],
  ['what has no date, as the oldest', 'v1', ['v2 1 latest', 'v1']],
])('of a key was there then: %s', (_, then, ...pages) => {
  const history = fold(...pages);
  expect(history.past?.versionId).toBe(then);
  const latest = pages.flat().find((text) => text.endsWith('latest'))!;
  const times = pages.flat().map((text) => moment + Number(text.split(' ')[1]) * 1000);
  // An entry without a date makes the minimum NaN, which becomes 0, the time the fold gives it.
  expect(history).toMatchObject({
    now: { versionId: latest.split(' ')[0], isDeleteMarker: latest.startsWith('d') },
    oldest: Math.min(...times) || 0,
  });
});
