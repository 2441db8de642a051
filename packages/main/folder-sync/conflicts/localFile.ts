import type { Stats } from 'node:fs';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { hashFileMD5 } from '../plan/hashFileMD5.ts';
import type { LocalPlace } from '../steps/localPlaces.ts';
import type { PullScope } from '../steps/pullScope.ts';

/** What is, or can be, at the place of a synced file. */
export interface LocalFile {
  path: string;
  /** Nothing when nothing is there. */
  found?: Awaited<ReturnType<typeof hashFileMD5>> & { stats: Stats };
}

/** How an action speaks of a place that it may not write to, and of a file that cannot be read. */
interface Wording {
  unsafe: string;
  unreadable: string;
}

/** Reads the file of a path below a profile's folder. Fails, with a sentence for the user, where no file can be written. */
export async function readLocalFile(
  { places }: Pick<PullScope, 'places'>,
  relPath: string,
  { unsafe, unreadable }: Wording,
  signal: AbortSignal,
): Promise<LocalFile> {
  const explain = (error: unknown) => {
    signal.throwIfAborted();
    throw new Error(`${unreadable}: ${messageOf(error)}`, { cause: error });
  };
  const place = await places.find(relPath).catch(explain);
  switch (place.kind) {
    case 'refused':
      throw new Error(`${unsafe}: ${place.reason}`);
    case 'taken':
    case 'folder':
      throw new Error(describeObstacle(place));
    case 'free':
      return { path: place.path };
    case 'file': {
      const { path, stats } = place;
      return { path, found: { ...(await hashFileMD5(path, signal).catch(explain)), stats } };
    }
  }
}

/** Says what keeps a file from its place, and what helps; nothing where nothing does. */
export function describeObstacle(place: LocalPlace): string | undefined {
  if (place.kind === 'folder') return 'A folder has taken the place of the file. Rename the folder first.';
  if (place.kind !== 'taken') return undefined;
  if (place.isRespelled)
    return 'This drive takes another file for it, whose name differs in upper and lower case only. Rename that file first.';
  return place.fileAbove
    ? `The file “${visibleName(place.fileAbove)}” has taken the place of its folder. Rename that file first.`
    : 'Something else has taken the place of the file. Move that away first.';
}
