/*
 * Checks which journeys end where one mirror would delete the objects, each as a move and as a
 * copy, and once more with the destination on another server, where the mirror has no say.
 */
import { expect, test } from 'vitest';
import { findMirrorOfPart, type Mirror } from './mirrors.ts';

const placeOf = (place: string, endpoint = 'aws') => {
  const [, bucketName = '', prefix = ''] = /^([^/]*)\/(.*)$/.exec(place)!;
  return { endpoint, bucketName, prefix };
};
const mirror: Mirror = { name: 'Photos', source: placeOf('photos/a/'), destination: placeOf('backup/b/') };

// Copying photos/a/c/ to backup/b/c/ is harmless, as the source keeps the same "c/"; a move takes
// it away there. Bringing backup/old/ to backup/ reaches the mirror only with what lies under
// "old/b/".
test.each([
  ['photos/c/', 'backup/b/c/', 'both'],
  ['photos/a/c/', 'backup/b/c/', 'moved'],
  ['photos/a/c/', 'backup/b/d/', 'both'],
  ['backup/b/c/', 'backup/b/d/', 'copied'],
  ['backup/old/', 'backup/b/', 'both'],
  ['backup/old/', 'backup/', 'both'],
  ['backup/new/', 'backup/', 'none'],
  ['photos/c/', 'backup/c/', 'none'],
  ['photos/c/', 'photos/b/', 'none'],
])('of what goes from %s to %s, the mirror deletes what was %s', async (from, to, expected) => {
  // Makes "old/" the one folder with a part that lands in backup/b/; "new/" has none.
  const hasObjects = async (prefix: string) => prefix === 'old/b/';
  const loses = async (isMove: boolean, endpoint?: string) => {
    const journey = { from: placeOf(from), to: placeOf(to, endpoint), isMove };
    return (await findMirrorOfPart([mirror], journey, hasObjects)) !== undefined;
  };
  // Each pair holds the outcome of the move first, then of the copy.
  const both = { both: [true, true], moved: [true, false], copied: [false, true], none: [false, false] };
  expect([await loses(true), await loses(false)]).toEqual(both[expected as keyof typeof both]);
  expect(await loses(true, 'https://other.example')).toBe(false);
});
