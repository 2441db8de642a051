import type { DeleteMarkerEntry, ListObjectVersionsCommandOutput } from '@aws-sdk/client-s3';
import type { ChangeWindow } from '@corvane/bridge/history/timeTravel.ts';

const hour = 3_600_000;

const mostSamples = 5;

/** What has changed within an hour. */
interface HourOfChanges extends Pick<ChangeWindow, 'versionWrites' | 'deletions' | 'sampleKeys'> {
  keys: Set<string>;
  /** When the first of it has, in milliseconds since 1970. */
  earliest: number;
}

/** By the beginnings of the hours, in milliseconds since 1970. */
export type ChangesByHour = Map<number, HourOfChanges>;

/** Adds what has changed since a time, of a page of versions and delete markers. */
export function addChanges(
  hours: ChangesByHour,
  { Versions = [], DeleteMarkers = [] }: Pick<ListObjectVersionsCommandOutput, 'Versions' | 'DeleteMarkers'>,
  since: number,
  now = Date.now(),
): void {
  const add = ({ Key: key, LastModified }: DeleteMarkerEntry, kind: 'versionWrites' | 'deletions') => {
    const time = LastModified?.getTime() ?? Number.NaN;
    if (!key || !(time >= since && time <= now)) return;
    const start = Math.floor(time / hour) * hour;
    const changes = hours.get(start) ?? {
      versionWrites: 0,
      deletions: 0,
      sampleKeys: [],
      keys: new Set(),
      earliest: time,
    };
    hours.set(start, changes);
    changes[kind] += 1;
    changes.earliest = Math.min(changes.earliest, time);
    if (changes.keys.has(key)) return;
    changes.keys.add(key);
    changes.sampleKeys = [...changes.sampleKeys, key].sort().slice(0, mostSamples);
  };
  for (const version of Versions) add(version, 'versionWrites');
  for (const marker of DeleteMarkers) add(marker, 'deletions');
}

/** The hours with changes, the newest first. */
export function buildChangeTimeline(hours: ChangesByHour): ChangeWindow[] {
  return [...hours]
    .sort(([one], [other]) => other - one)
    .map(([start, { keys, earliest, ...changes }]) => ({
      ...changes,
      start: new Date(start).toISOString(),
      checkpointBefore: new Date(Math.max(0, earliest - 1)).toISOString(),
      objectCount: keys.size,
    }));
}
