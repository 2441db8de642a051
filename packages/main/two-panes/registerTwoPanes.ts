/*
 * Connects local folders, comparisons, syncs and copies to one request registry, and hands them
 * the same services.
 */
import type { RequestRegistry } from '@corvane/shell';
import { registerComparisons } from './comparison/registerComparisons.ts';
import { registerCopies } from './copy/registerCopies.ts';
import { registerLocalFolders } from './local-folders/registerLocalFolders.ts';
import { LockedPlans, type LockedSyncPlan } from './lockedSyncPlans.ts';
import { registerLocalSync } from './sync/registerLocalSync.ts';
import type { TwoPaneOptions } from './twoPaneServices.ts';

/** Answers all that the window asks about two places side by side. */
export function registerTwoPanes(requests: RequestRegistry, options: TwoPaneOptions): void {
  // The store of plans is made once and shared, because a plan can be found only in the instance
  // it was added to.
  const services = {
    ...options,
    plans: new LockedPlans<LockedSyncPlan>(),
  };
  registerLocalFolders(requests, services);
  registerComparisons(requests, services);
  registerLocalSync(requests, services);
  registerCopies(requests, services);
}
