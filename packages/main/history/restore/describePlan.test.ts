/*
 * Checks how `describePlan` shares out its limit of 1000 changes: two deletions come first, in
 * sorted order, and leave 998 places for the 1200 copies.
 */
import { expect, test } from 'vitest';
import { describePlan } from './describePlan.ts';
import type { FullPlan } from './planRestore.ts';

test('of a long plan, the window gets what goes before what comes back', async () => {
  const copies = Array.from({ length: 1200 }, (_, index) => ({ key: `old${index}`, size: 1 }));
  const none = { uncertain: [], outdated: [], overwritten: [] };
  // The deletions are given in the wrong order to show the sorting. Fields that are merely passed
  // on are left out, hence the cast below.
  const plan = { ...none, toRestore: copies, toDelete: [{ key: 'b' }, { key: 'a' }] };
  const { toDelete, toRestore } = await describePlan(plan as unknown as FullPlan);
  expect(toDelete).toEqual(['a', 'b']);
  expect(toRestore).toHaveLength(998);
});
