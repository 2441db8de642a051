/*
 * Adds four pages to one map of hours and checks the timeline that is built from it.
 */
import { expect, test } from 'vitest';
import { addChanges, buildChangeTimeline, type ChangesByHour } from './changeTimeline.ts';

const at = (time: string) => new Date(`2026-03-01T${time}Z`);
const entry = (Key: string, time?: string) => ({ Key, LastModified: time ? at(time) : undefined });

test('changes are told by the hour, each key once, with the moment before the first of them', () => {
  const hours: ChangesByHour = new Map();
  // In the hour from 10:00, "b" is written twice and deleted once, which makes three changes but
  // one object. Of its seven keys the first five by name become samples, whatever page they came
  // on.
  const pages = [
    { Versions: [entry('b', '10:59:59'), entry('b', '10:10:00'), entry('d', '12:00:00')] },
    { Versions: [entry('a', '10:20:00')], DeleteMarkers: [entry('b', '10:05:00'), entry('c', '10:30:00')] },
    { Versions: ['z', 'y', 'x', 'w'].map((key) => entry(key, '10:30:00')) },
    // Before and after the time that counts, and at no time.
    { Versions: [entry('e', '09:59:59'), entry('e', '12:00:01'), entry('e')] },
  ];
  // Both limits are inclusive: "d" at exactly 12:00:00 counts, "e" a second later does not.
  for (const page of pages) addChanges(hours, page, at('10:00:00').getTime(), at('12:00:00').getTime());
  expect(buildChangeTimeline(hours)).toEqual([
    {
      start: '2026-03-01T12:00:00.000Z',
      checkpointBefore: '2026-03-01T11:59:59.999Z',
      versionWrites: 1,
      deletions: 0,
      objectCount: 1,
      sampleKeys: ['d'],
    },
    {
      start: '2026-03-01T10:00:00.000Z',
      checkpointBefore: '2026-03-01T10:04:59.999Z',
      versionWrites: 7,
      deletions: 2,
      objectCount: 7,
      sampleKeys: ['a', 'b', 'c', 'w', 'x'],
    },
  ]);
});
