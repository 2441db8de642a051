import { ask, event } from '../declare.ts';
import { joinList } from '../joinList.ts';
import { visibleName } from '../visibleText.ts';
import type { Owner } from './owner.ts';

/** What waits for its owner, and how a sentence names it. */
const nouns = {
  uploads: ['upload', 'uploads'],
  syncedFolders: ['synced folder', 'synced folders'],
  folderMoves: ['folder move', 'folder moves'],
  scheduledScans: ['scheduled scan', 'scheduled scans'],
} as const;

export type LeftKind = keyof typeof nouns;

/** The work that somebody has left behind: it goes on by itself once they are signed in again. */
export interface LeftWork extends Pick<Owner, 'profileName'> {
  /** The same as in `Owner`. Unknown for what an earlier version has recorded. */
  endpoint?: string | undefined;
  counts: Partial<Record<LeftKind, number>>;
}

/** What going to another account would leave half done. */
export interface HalfDoneWork {
  /** Fits behind "There are active". */
  phrases: string[];
  /** A sentence on what becomes of each. */
  outcomes: string[];
}

export const leftWorkRequests = {
  /** Whose work waits, but for the signed-in user's. */
  listLeftWork: ask<{ works: LeftWork[] }>('listLeftWork', 'reads'),
  /** Nothing when the user may go to another account without a question. */
  findHalfDoneWork: ask<{ halfDone: HalfDoneWork | null }>('findHalfDoneWork', 'reads'),
  /** Whose work the user wants to go back to, who has said so outside the window. Answered once. */
  takeAskedReturn: ask<{ work: LeftWork | null }>('takeAskedReturn', 'reads'),
};

export const leftWorkEvents = {
  onLeftWorkChanged: event<LeftWork[]>('leftWorkChanged'),
  /** `takeAskedReturn` has an answer now. */
  onReturnAsked: event<null>('returnAsked'),
};

/** Says what waits, one sentence for each owner: "31 uploads and 2 synced folders of “work” wait until you are back there." */
export function describeLeftWork({ profileName, counts }: LeftWork): string {
  const kinds = Object.keys(nouns) as LeftKind[];
  const parts = kinds.flatMap((kind) => {
    const count = counts[kind] ?? 0;
    return count > 0 ? `${count.toLocaleString('en-US')} ${nouns[kind][count === 1 ? 0 : 1]}` : [];
  });
  const isOne = parts.length === 1 && parts[0]!.startsWith('1 ');
  return `${joinList(parts)} of ${nameOfOwner({ profileName })} ${isOne ? 'waits' : 'wait'} until you are back there.`;
}

/** What the user calls an account whose work waits. */
export function nameOfOwner({ profileName }: Pick<LeftWork, 'profileName'>): string {
  return profileName ? `“${visibleName(profileName)}”` : 'another account';
}

/** Leaves only work of these kinds, and nobody who has none of it. */
export function onlyKinds(works: readonly LeftWork[], kinds: readonly LeftKind[]): LeftWork[] {
  return works
    .map((work) => ({
      ...work,
      counts: Object.fromEntries(
        kinds.flatMap((kind) => (work.counts[kind] ? [[kind, work.counts[kind]]] : [])),
      ),
    }))
    .filter(({ counts }) => Object.keys(counts).length > 0);
}
