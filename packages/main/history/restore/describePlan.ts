/*
 * Shortens a full plan to what the window can show. The counts cover the whole plan, while the
 * lists of keys are sorted by name and cut, so a list can be shorter than its count.
 */
import type { RestorePlan } from '@corvane/bridge/history/restore.ts';
import { firstByName } from './firstByName.ts';
import type { FullPlan } from './planRestore.ts';

/** How many changes the window gets, the deletions first: more would slow it down. */
const mostChanges = 1000;
const mostSamples = 5;

/** What the window shows of a plan. */
export async function describePlan(plan: FullPlan): Promise<Omit<RestorePlan, 'planId'>> {
  // `bucketName` is taken out by name so that `rest` does not carry it into the answer.
  const { bucketName: _, toRestore, toDelete, uncertain, outdated, overwritten, ...rest } = plan;
  const deletions = await firstByName(toDelete, mostChanges);
  // Copies get the places that deletions leave: 300 deletions leave 700, and 1000 leave none.
  const copies = await firstByName(toRestore, mostChanges - deletions.length);
  return {
    ...rest,
    restoreCount: toRestore.length,
    toRestore: copies.map(({ key, size }) => ({ key, size })),
    sameContentCount: toRestore.filter(({ hasSameContent }) => hasSameContent).length,
    deleteCount: toDelete.length,
    toDelete: deletions.map(({ key }) => key),
    uncertain: sample(uncertain),
    overwritten: sample(overwritten),
    outdated: sample(outdated),
  };
}

/**
 * An empty list gives undefined rather than a count of 0, so the window can test for the field
 * itself.
 */
const sample = (keys: string[]) =>
  keys.length ? { count: keys.length, sampleKeys: keys.slice(0, mostSamples) } : undefined;
